#!/bin/bash
# Signs what the game downloads: writes FILE.sig beside each FILE. In a folder, which holds one version of an update,
# it signs the index, if there is one, and the list of all files, which it has the program RAIL write.
#
# The first run makes an Ed25519 key pair. The private key stays outside the repository, in SIGN_KEY; the public key
# goes into the game's packaged resources, in PUBLIC_KEY.
set -euo pipefail
root=$(realpath "$(dirname "${BASH_SOURCE[0]}")/..")
private=${SIGN_KEY:-${XDG_CONFIG_HOME:-$HOME/.config}/rail/sign_key.pem}
public=${PUBLIC_KEY:-$root/content/resources/AesKey/SignKey.txt}

fail() {
    echo "$1" >&2
    exit 2
}

[[ $# -gt 0 ]] || fail "Name the folder or the files to sign"
for path; do [[ -e $path ]] || fail "There is no $path"; done

advice="Name the right file in SIGN_KEY, or delete the public key to start anew"
# A packaged key is never replaced: installed games would reject everything signed with the new one.
if [[ ! -e $private ]]; then
    [[ ! -e $public ]] || fail "There is no $private, the private key of $public. $advice"
    (umask 077 && mkdir -p "$(dirname "$private")" && openssl genpkey -algorithm ed25519 -out "$private")
    echo "Made the private key $private. Back it up and keep it secret."
fi
key=$(openssl pkey -in "$private" -pubout -outform DER | tail -c 32 | base64)
if [[ ! -e $public ]]; then
    printf %s "$key" >"$public"
    echo "Wrote $public. From now on the game accepts only updates that are signed."
fi
[[ $(<"$public") == "$key" ]] || fail "$private isn't the private key of $public. $advice"

sign() {
    local name=${1##*/}
    # Otherwise the index for debugging could be served to players.
    if [[ $name == index_* && $(head -n 1 "$1" | tr -d '\r') != "// $name" ]]; then
        sed -i -e '1s/^\xEF\xBB\xBF//' -e "1i // $name" "$1"
        echo "Began $1 with the comment \"// $name\", which the game looks for"
    fi
    openssl pkeyutl -sign -rawin -inkey "$private" -in "$1" -out "$1.sig"
}

for path; do
    if [[ -d $path ]]; then
        "$RAIL" list "$path"
        for index in "$path"/index_*.txt; do [[ ! -e $index ]] || sign "$index"; done
        path=$path/files.txt
    fi
    sign "$path"
done
