#!/bin/bash
# Makes the notification sounds in public/static/mp3: three notes of its own for each kind, then a spoken phrase.
# Needs the Debian packages espeak-ng, sox and libsox-fmt-mp3.
set -euo pipefail
cd "$(dirname "$0")/.."
mkdir -p public/static/mp3

# name                  notes     phrase
sounds='
payment                 C5 E5 G5  您有新的缴费通知
payment_house           C5 G5 E5  您有新的物业费账单
payment_shop            E5 C5 G5  您有商铺物业费账单
payment_car             E5 G5 C5  您有车库物业费账单
charge_water            G5 E5 C5  收到一笔水费
no_water                A5 E5 A4  您的水表余额不足
nb_water_take           A4 E5 A5  您的水表有新消息
nb_water                E5 A4 A5  您有新的水表任务
new_order               G4 C5 E5  您有新的订单
delivery_take           G4 E5 C5  订单有新的配送消息
new_delivery            C5 G4 E5  您有新的配送任务
new_housewifery_order   D5 F5 A5  您有新的家政任务
house_real_money        D5 A5 F5  家政订单金额已确定
repair_order            F5 D5 A5  您有新的维修任务
assigned_repair         F5 A5 D5  有维修任务派给您
feedback                B4 D5 G5  收到新的住户反馈
approval                B4 G5 D5  您有新的审批
'

work=$(mktemp -d)
trap 'rm -r "$work"' EXIT

# A soft bell: the note with a quiet octave above it, dying away. $3 is the silence before it.
bell() {
  local octave=${2%?}$((${2: -1} + 1))
  sox -D -n -r 24000 -c 1 "$work/low.wav" synth 0.6 sine "$2" fade l 0.005 0.6 0.59
  sox -D -n -r 24000 -c 1 "$work/high.wav" synth 0.6 sine "$octave" fade l 0.005 0.6 0.59
  sox -m -v 0.8 "$work/low.wav" -v 0.2 "$work/high.wav" "$work/$1.wav" pad "$3"
}

while read -r name first second third phrase; do
  [ "$name" ] || continue
  bell 1 "$first" 0
  bell 2 "$second" 0.13
  bell 3 "$third" 0.26
  sox -m "$work"/[123].wav "$work/chime.wav" trim 0 0.7 fade 0 0.7 0.1 gain -n -6

  # The plain "cmn" voice of Debian's espeak-ng reads the characters as English.
  espeak-ng -v cmn-latn-pinyin+f2 -s 190 -w "$work/espeak.wav" "$phrase"
  # Without the silence at both ends, without rumble and hiss, and evenly loud.
  sox "$work/espeak.wav" -r 24000 "$work/speech.wav" silence 1 0.01 0.5% reverse silence 1 0.01 0.5% reverse \
    gain -3 highpass 120 lowpass 6500 gain -n -3 compand 0.005,0.1 6:-40,-30,-20,-12,0,-6 -8 gain -n -2

  sox "$work/chime.wav" "$work/speech.wav" -C 32 "public/static/mp3/$name.mp3" pad 0 0.05
done <<< "$sounds"
