#!/bin/bash
# pack.sh <the program rail>: packs the sample game's assets into bundles and converts its tables to binary. Names the
# mistakes in all of them, not only in the first that fails. Also encrypts the settings.
cd "$(dirname "${BASH_SOURCE[0]}")/.."
exec 9<tools/pack.sh && flock 9  # builds of several presets may pack at once
export SOURCE_DATE_EPOCH=0       # the same tables must give the same files, or the update's signature wouldn't last
shopt -s nullglob                # an update may lack tables and translations
result=0
"$1" pack content/GameRes/Res content/streaming || result=1
"$1" table content/GameRes/Config content/streaming/BinaryConfig || result=1

updated=$(mktemp -d) || exit  # links to the package's files, or to the update's that hide them on a phone
trap 'rm -r "$updated"' EXIT
cp -rs "$PWD"/content/streaming/. "$updated" && cp -rsf "$PWD"/content/patch/. "$updated" || exit
tables=(content/patch/Config/*.xml)
[[ ${#tables[@]} == 0 ]] || "$1" table content/patch/Config content/patch/BinaryConfig "$updated" || result=1
for texts in content/*/Translate/*/Config/ConfigLanguage.xml; do
    "$1" table "$texts" "${texts%.xml}.bin" "$updated" || result=1
done

# Deletes the binaries whose source is gone, or the game would still use them.
for binary in content/{streaming,patch}/BinaryConfig/*.bin content/*/Translate/*/Config/ConfigLanguage.bin; do
    source=${binary/streaming\/Binary/GameRes\/}
    source=${source/Binary/}
    [[ -e ${source%.bin}.xml ]] || rm "$binary"
done
tools/seal_settings.sh "$1" || result=1
exit $result
