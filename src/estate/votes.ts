import type { Vote } from '../types/community'

type Counts = Pick<Vote, 'favor_count' | 'oppose_count'>

export const votersOf = ({ favor_count, oppose_count }: Counts) => Number(favor_count) + Number(oppose_count)

/** Both shares in per cent, with two decimals. They add up to 100; both are 0 while nobody has voted. */
export function sharesOf(vote: Counts) {
  const voters = votersOf(vote)
  // In hundredths of a per cent, since a computer can't hold every half of them as a fraction.
  const favor = voters ? Math.round((Number(vote.favor_count) * 10_000) / voters) : 0
  const text = (hundredths: number) => (hundredths / 100).toFixed(2)
  return { favor: text(favor), oppose: text(voters ? 10_000 - favor : 0) }
}
