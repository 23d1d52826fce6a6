import { playSound } from '../platform/audio'

const sounds = [
  'payment',
  'new_order',
  'no_water',
  'new_delivery',
  'delivery_take',
  'new_housewifery_order',
  'house_real_money',
  'payment_shop',
  'payment_car',
  'payment_house',
  'nb_water_take',
  'nb_water',
  'feedback',
  'repair_order',
  'charge_water',
  'assigned_repair',
  'approval',
] as const
export type Sound = (typeof sounds)[number]

/** Plays the notification sound of this name; any other name is silent. */
export function playAudio(kind: Sound) {
  if (sounds.includes(kind)) playSound(`/static/mp3/${kind}.mp3`)
}
