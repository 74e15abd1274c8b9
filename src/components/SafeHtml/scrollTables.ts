/** A table that hides nothing is no stop for the tab key. */
const widths = new ResizeObserver((holders) => {
  for (const { target } of holders) {
    if (target.scrollWidth > target.clientWidth) target.setAttribute('tabindex', '0')
    else target.removeAttribute('tabindex')
  }
})

/** Tables that are wider than the text scroll in themselves, by keyboard, too. */
export function scrollTables(text: Element) {
  for (const table of text.querySelectorAll('table')) {
    if (table.closest('.rich-text-table')) continue
    const holder = document.createElement('div')
    holder.className = 'rich-text-table'
    holder.role = 'group'
    holder.ariaLabel = 'Tabela'
    for (const link of table.querySelectorAll('a')) {
      link.classList.toggle('rich-text-address', /^\S{30,}$/.test(link.textContent.trim()))
    }
    table.replaceWith(holder)
    holder.append(table)
    widths.observe(holder)
  }
}
