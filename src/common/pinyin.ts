type Text = string | null | undefined

let syllables: Promise<Map<string, string>> | undefined

async function load() {
  const { default: table } = await import('./pinyin-table')
  const index = new Map<string, string>()
  for (const line of table.split('\n')) {
    const [syllable] = line.match(/^[a-z]+/)!
    for (const character of line.slice(syllable.length)) index.set(character, syllable)
  }
  return index
}

/** The converter from Chinese text to toneless pinyin; its table is loaded on first use. */
export async function pin() {
  syllables ??= load().catch((error) => {
    syllables = undefined // a lost connection must not stick
    throw error
  })
  const index = await syllables

  /** The syllable of the first character; Latin characters stay as they are, unknown ones give ''. */
  function convertPY(text: Text) {
    const first = text?.charAt(0) ?? ''
    return first <= '\xff' ? first : (index.get(first) ?? '')
  }

  /** All syllables joined, and their first letters joined. */
  function convertPYs(text: Text): [string, string] {
    const found = (text ?? '').split('').map(convertPY)
    return [found.join(''), found.map((syllable) => syllable.charAt(0)).join('')]
  }

  return { convertPY, convertPYs }
}
