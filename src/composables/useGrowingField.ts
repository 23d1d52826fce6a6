import { nextTick, watch, type Ref } from 'vue'

/** Keeps a field as high as its text; the page's CSS says where that ends. `grow` does it for the text it starts with. */
export function useGrowingField(field: Readonly<Ref<HTMLTextAreaElement | null>>, text: Readonly<Ref<string>>) {
  function grow() {
    if (!field.value) return
    field.value.style.height = 'auto'
    field.value.style.height = `${field.value.scrollHeight}px`
  }
  watch(text, () => nextTick(grow))
  return { grow }
}
