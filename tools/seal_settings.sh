#!/bin/bash
# seal_settings.sh <the program rail>: encrypts content/GameSetting.txt with the sample game's key into the file that the
# game reads, unless it has mistakes.
# A settings file in a hot update also needs a signature: see `./dev sign`.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."

"$1" settings content/GameSetting.txt
hex_of() { base64 -d "content/resources/AesKey/$1.txt" | od -An -v -tx1 | tr -d ' \n'; }
sealed=$(openssl enc -aes-128-cbc -K "$(hex_of SecretKey)" -iv "$(hex_of IV)" -base64 -A -in content/GameSetting.txt)
# Only when it changes, since a game may be reading it.
file=content/streaming/Config/GameSetting.txt
[[ -f $file && $(<"$file") == "$sealed" ]] || printf %s "$sealed" >"$file"
