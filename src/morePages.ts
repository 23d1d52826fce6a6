import type { Component } from 'vue'

const files = import.meta.glob<{ default: Component }>('./pages/**/*.vue')

/** The loaders of all pages, which `pages.ts` fetches after the start. */
export const pageLoaders = Object.fromEntries(Object.entries(files).map(([file, load]) => [file.slice(2, -4), load]))
