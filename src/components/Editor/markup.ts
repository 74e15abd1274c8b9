import { sanitizeHtml } from '@/services/sanitize'

const inert = document.implementation.createHTMLDocument()

/** What the control shows, as the plain markup that is stored. */
export function toStored(root: HTMLElement): string {
  const text = inert.importNode(root, true)
  for (const part of text.querySelectorAll('.ql-ui, .ql-coming, .ql-cursor')) part.remove()
  for (const list of text.querySelectorAll('ol')) nest(list)
  for (const code of text.querySelectorAll('.ql-code-block-container')) {
    const lines = Array.from(code.children, (line) => line.textContent)
    code.replaceWith(Object.assign(inert.createElement('pre'), { textContent: lines.join('\n') }))
  }
  for (const holder of text.querySelectorAll('.rich-text-table')) {
    holder.outerHTML = toStoredTable(holder.firstElementChild!)
  }
  for (const frame of text.querySelectorAll('iframe')) frame.removeAttribute('sandbox')
  const isEmpty = !text.textContent.trim() && !text.querySelector('img, iframe, table, hr')
  return isEmpty ? '' : text.innerHTML.replaceAll('\ufeff', '').replaceAll('&nbsp;', ' ')
}

/** Its cells are fields of their own in the control, where line breaks are characters. */
export const toStoredTable = (table: Element) => sanitizeHtml(table.outerHTML.replaceAll('\n', '<br>'))

/** The control keeps all items of a list, bulleted or numbered, in one row, with their depth written on them. */
function nest(list: Element) {
  const holder = inert.createElement('div')
  const open: Element[] = []
  for (const item of Array.from(list.children) as HTMLElement[]) {
    const [indent, level] = /ql-indent-(\d)/.exec(item.className) ?? []
    const depth = Number(level ?? 0)
    const tag = item.dataset.list === 'ordered' ? 'OL' : 'UL'
    open.length = Math.min(open.length, depth + 1)
    if (open[depth] && open[depth].tagName !== tag) open.length = depth
    while (open.length <= depth) {
      const outer = open.at(-1) ?? holder
      const inner = inert.createElement(tag)
      ;(outer.lastElementChild?.tagName === 'LI' ? outer.lastElementChild : outer).append(inner)
      open.push(inner)
    }
    if (indent) item.classList.remove(indent)
    if (!item.className) item.removeAttribute('class')
    if (!/checked/.test(item.dataset.list ?? '')) item.removeAttribute('data-list')
    open[depth].append(item)
  }
  list.replaceWith(...holder.childNodes)
}

/** Stored markup for the control, which would take several blanks for one. */
export function toControl(html: string): string {
  // Older texts have a mark without width around each emoji.
  const { body } = new DOMParser().parseFromString(sanitizeHtml(html).replaceAll('\ufeff', ''), 'text/html')
  const texts = document.createTreeWalker(body, NodeFilter.SHOW_TEXT)
  while (texts.nextNode()) {
    const text = texts.currentNode as Text
    const isWritten = /^.*\S.*$/.test(text.data) && !text.parentElement?.closest('pre, table')
    if (isWritten) text.data = text.data.replaceAll(' ', '\u00a0')
  }
  return body.innerHTML
}
