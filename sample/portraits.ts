const backgrounds = ['#BFDDEA', '#FBD5CB', '#BAE0BC', '#F8DEBF', '#D9CDEB', '#B3EBF5']
const skins = ['#8D5524', '#C68642', '#E0AC69', '#F1C27D', '#FFDBAC', '#6B4226']
const hairs = ['#2B1B12', '#4A2C1A', '#D9A441', '#A9753B', '#8C8C8C', '#1C1C24', '#B5482A']
const clothes = ['#106094', '#E74427', '#137B2B', '#A23B72', '#424242', '#DE7319', '#5B4B9A']

// Each style is what lies behind the head and what lies on it.
const womensHair = [
  [
    '<path d="M22 44c0-38 52-38 52 0v34H22z"/>',
    '<path d="M29 44c1-21 37-21 38 0-10-2-17-6-21-12-4 6-9 10-17 12z"/>',
  ],
  ['<circle cx="48" cy="14" r="11"/>', '<path d="M28 46c-2-34 42-34 40 0-3-8-8-13-20-13S31 38 28 46z"/>'],
  [
    '<g><circle cx="28" cy="36" r="13"/><circle cx="68" cy="36" r="13"/><circle cx="38" cy="22" r="14"/><circle cx="58" cy="22" r="14"/><circle cx="25" cy="53" r="11"/><circle cx="71" cy="53" r="11"/></g>',
    '<path d="M30 42c4-16 32-16 36 0-10-5-26-5-36 0z"/>',
  ],
  [
    '<path d="M25 42c0-32 46-32 46 0v18c-10 6-36 6-46 0z"/>',
    '<path d="M29 43c2-22 36-22 38 0-16 0-26-4-30-11-1 5-4 9-8 11z"/>',
  ],
]
const mensHair = [
  ['', '<path d="M28 43c-4-30 44-32 40 0-3-6-5-9-6-12-9 3-20 3-28 0-2 4-4 7-6 12z"/>'],
  ['', '<path d="M29 40c-2-24 40-24 38 0-5-9-9-10-19-10s-14 1-19 10z"/>'],
  ['', '<path d="M28 43c-7-24 12-34 26-29 14 1 18 14 14 29-2-6-4-9-7-11-8 2-17-1-22-5-2 6-6 10-11 16z"/>'],
  ['', '<path d="M28 46c-1-6 0-12 2-15 1 4 1 9 1 14zM68 46c1-6 0-12-2-15-1 4-1 9-1 14z"/>'],
]
const beard = '<path d="M30 48c0 24 36 24 36 0-3 6-8 8-18 8s-15-2-18-8z"/>'
const glasses =
  '<g fill="none" stroke="#424242" stroke-width="2"><circle cx="40" cy="46" r="6"/><circle cx="56" cy="46" r="6"/><path d="M46 46h4"/></g>'

/** A face for the person with this number: women have the even ones, men the odd ones. */
export function drawPortrait(number: number): string {
  const choose = <T>(list: readonly T[], step: number) =>
    list[(Math.floor(number / 2) * step + (number % 2) * 3) % list.length]
  const isMan = number % 2 === 1
  const [behind, above] = choose(isMan ? mensHair : womensHair, 1)
  const hair = choose(hairs, 2)
  const skin = choose(skins, 5)
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 96 96">
<path fill="${choose(backgrounds, 1)}" d="M0 0h96v96H0z"/>
<g fill="${hair}">${behind}</g>
<path fill="${choose(clothes, 3)}" d="M10 96c0-18 16-24 38-24s38 6 38 24z"/>
<path fill="${skin}" d="M39 58h18v14a9 7 0 0 1-18 0z"/>
<path fill="#000" opacity=".12" d="M39 63c5 4 13 4 18 0v4c-5 4-13 4-18 0z"/>
<ellipse fill="${skin}" cx="48" cy="44" rx="18" ry="21"/>
<g fill="${hair}">${isMan && number % 3 === 0 ? beard : ''}${above}</g>
<g fill="#2B1B12"><circle cx="41" cy="46" r="2"/><circle cx="55" cy="46" r="2"/></g>
<path fill="none" stroke="#fff" stroke-width="2.5" stroke-linecap="round" d="M43 55c3 3 7 3 10 0"/>
${number % 5 === 0 ? glasses : ''}
</svg>`
}
