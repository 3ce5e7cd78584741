#!/bin/bash
# Signs files of a hot update: writes FILE.sig beside each FILE. For a folder of Lua scripts, it lists their
# digests in digests.txt and signs that.
#
# The first run makes an Ed25519 key pair. The private key stays outside the repository, in SIGN_KEY; the public key
# goes into the game's packaged resources, in PUBLIC_KEY.
set -euo pipefail
root=$(dirname "${BASH_SOURCE[0]}")/..
private=${SIGN_KEY:-${XDG_CONFIG_HOME:-$HOME/.config}/rail/sign_key.pem}
public=${PUBLIC_KEY:-$root/content/resources/AesKey/SignKey.txt}

fail() {
    echo "$1" >&2
    exit 2
}

[[ $# -gt 0 ]] || fail "Name the files to sign"
for file; do [[ -e $file ]] || fail "There is no file $file"; done

# A packaged key is never replaced: installed games would reject everything signed with the new one.
if [[ ! -e $private ]]; then
    [[ ! -e $public ]] || fail "$public has no private key at $private. Set SIGN_KEY, or delete it to start anew"
    (umask 077 && mkdir -p "$(dirname "$private")" && openssl genpkey -algorithm ed25519 -out "$private")
    echo "Made the private key $private. Back it up and keep it secret."
fi
key=$(openssl pkey -in "$private" -pubout -outform DER | tail -c 32 | base64)
if [[ ! -e $public ]]; then
    printf %s "$key" >"$public"
    echo "Wrote $public. To accept signed code modules too, add this to content/GameSetting.txt:"
    echo "hotCodeKey = \"$key\";"
fi
[[ $(<"$public") == "$key" ]] || fail "$private isn't the private key of $public"

for file; do
    if [[ -d $file ]]; then
        (cd "$file" && find . -name '*.lua' -printf '%P\0' | sort -z | xargs -0r sha256sum >digests.txt)
        file=$file/digests.txt
    fi
    openssl pkeyutl -sign -rawin -inkey "$private" -in "$file" -out "$file.sig"
done
