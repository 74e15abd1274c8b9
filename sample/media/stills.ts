const walls = ['#BFDDEA', '#F8DEBF', '#BAE0BC', '#FBD5CB', '#D9CDEB']
const skins = ['#8D5524', '#E0AC69', '#F1C27D', '#6B4226', '#C68642']
const hairs = ['#2B1B12', '#A9753B', '#4A2C1A', '#1C1C24', '#B5482A']
const clothes = ['#106094', '#E74427', '#137B2B', '#A23B72', '#DE7319']

/** What the lesson is about, as it stands on the board: 100 by 80. */
const subjects: Record<string, string> = {
  pizza:
    '<circle cx="50" cy="40" r="32" fill="#DE7319"/><circle cx="50" cy="40" r="27" fill="#FFD54F"/><path d="M50 40V8a32 32 0 0 1 32 32z" fill="#FFF"/><path d="M18 40h32M50 40v32" stroke="#DE7319" stroke-width="2"/><g fill="#E74427"><circle cx="36" cy="28" r="5"/><circle cx="35" cy="53" r="5"/><circle cx="62" cy="54" r="5"/></g>',
  book: '<path d="M50 20c-10-8-24-8-36-4v46c12-4 26-4 36 4z" fill="#106094"/><path d="M50 20c10-8 24-8 36-4v46c-12-4-26-4-36 4z" fill="#5CA9CA"/><path d="M22 28c6-1 12-1 20 3M22 38c6-1 12-1 20 3M58 31c8-4 14-4 20-3M58 41c8-4 14-4 20-3" stroke="#FFF" stroke-width="3" fill="none"/>',
  water:
    '<circle cx="20" cy="18" r="10" fill="#FFD54F"/><path d="M44 34a11 11 0 0 1 20-8 9 9 0 0 1 12 14H44z" fill="#9CC9DC"/><path d="M50 46l-3 8M60 46l-3 8M70 46l-3 8" stroke="#106094" stroke-width="3"/><path d="M8 64c10-8 18 6 28 0s18 6 28 0 18 4 28-2v14H8z" fill="#5CA9CA"/>',
  dice: '<rect x="14" y="20" width="36" height="36" rx="6" fill="#E74427"/><rect x="54" y="28" width="32" height="32" rx="6" fill="#137B2B"/><g fill="#FFF"><circle cx="24" cy="30" r="4"/><circle cx="32" cy="38" r="4"/><circle cx="40" cy="46" r="4"/><circle cx="62" cy="36" r="3.5"/><circle cx="78" cy="36" r="3.5"/><circle cx="62" cy="52" r="3.5"/><circle cx="78" cy="52" r="3.5"/></g>',
  map: '<path d="M12 16l24-6 28 8 24-6v54l-24 6-28-8-24 6z" fill="#BAE0BC"/><path d="M36 10v54M64 18v54" stroke="#FFF" stroke-width="2"/><path d="M16 56c16-20 30 4 44-18 6-8 14-10 24-10" stroke="#DE7319" stroke-width="3" stroke-dasharray="5 4" fill="none"/><path d="M64 42c-8-12-8-20 0-20s8 8 0 20z" fill="#E74427"/>',
  flask:
    '<path d="M42 10h16v20l20 34c2 5 0 8-5 8H27c-5 0-7-3-5-8l20-34z" fill="#D6EEF5"/><path d="M32 48h36l10 16c2 5 0 8-5 8H27c-5 0-7-3-5-8z" fill="#A23B72"/><g fill="#FFF"><circle cx="42" cy="60" r="4"/><circle cx="56" cy="55" r="3"/></g><path d="M38 10h24" stroke="#424242" stroke-width="4"/>',
  rhymes:
    '<path d="M8 12h46v28H26l-10 9v-9H8z" fill="#F8AE3C"/><path d="M46 36h46v28h-8v9l-10-9H46z" fill="#5CA9CA"/><path d="M16 22h30M16 30h20M54 46h30M54 54h20" stroke="#FFF" stroke-width="3"/>',
  microphone:
    '<rect x="40" y="8" width="20" height="36" rx="10" fill="#E74427"/><path d="M32 32c0 28 36 28 36 0M50 53v15M36 70h28" stroke="#424242" stroke-width="4" fill="none"/><path d="M16 20l4 8 8 1-6 6 2 8-8-4-7 4 1-8-6-6 8-1zM84 30l3 6 7 1-5 5 1 7-6-4-6 4 1-7-5-5 7-1z" fill="#FFD54F"/>',
  garden:
    '<path d="M50 64V30" stroke="#137B2B" stroke-width="4"/><path d="M50 42c-22 2-26-12-26-20 16-2 26 6 26 20zM50 34c0-16 12-22 26-20 0 14-10 22-26 20z" fill="#47B62A"/><path d="M26 60h48l-6 16H32z" fill="#DE7319"/>',
  notes:
    '<path d="M36 58V18l34-8v40" stroke="#5B4B9A" stroke-width="5" fill="none"/><ellipse cx="28" cy="59" rx="10" ry="7" fill="#5B4B9A"/><ellipse cx="62" cy="51" rx="10" ry="7" fill="#5B4B9A"/>',
  ruler:
    '<path d="M14 66V14l58 52z" fill="#5CA9CA"/><path d="M26 54V40l16 14z" fill="#FFF"/><path d="M52 18l34 34" stroke="#F8AE3C" stroke-width="9"/><path d="M58 19l-5 5M66 27l-5 5M74 35l-5 5M82 43l-5 5" stroke="#FFF" stroke-width="2"/>',
  camera:
    '<rect x="16" y="22" width="46" height="36" rx="6" fill="#424242"/><path d="M62 36l22-12v32L62 44z" fill="#757575"/><circle cx="30" cy="34" r="5" fill="#E74427"/>',
}

const names = Object.keys(subjects)

/** A classroom seen from its last row. The moving one is the preview of a video. */
export function drawStill(subject: string, isMoving: boolean): string {
  const look = Math.max(0, names.indexOf(subject))
  const choose = (list: string[], step: number) => list[(look + step) % list.length]
  const pupils = [0, 1, 2, 3].map((seat) => {
    const x = 42 + seat * 79 + ((look * 7 + seat * 5) % 13)
    const nod = `<animateTransform attributeName="transform" type="translate" values="0 0;0 -5;0 0" dur="${1 + seat / 4}s" repeatCount="indefinite"/>`
    return `<g><path fill="${choose(clothes, seat)}" d="M${x - 31} 180c0-24 14-30 31-30s31 6 31 30z"/>
<path fill="${choose(skins, seat)}" d="M${x - 7} 138h14v16h-14z"/>
<circle fill="${choose(hairs, seat * 2)}" cx="${x}" cy="126" r="${17 + (seat % 2) * 2}"/>${isMoving ? nod : ''}</g>`
  })
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 320 180">
<path fill="${choose(walls, 0)}" d="M0 0h320v180H0z"/>
<rect x="76" y="14" width="168" height="98" rx="4" fill="#8D6E63"/><path fill="#FFF" d="M82 20h156v86H82z"/>
<path fill="#000" opacity=".04" d="M160 20h78v86h-78z"/>
<g transform="translate(110 23)">${subjects[names[look]]}</g>
<circle cx="286" cy="36" r="15" fill="#F4856F"/><path d="M286 36V26M286 36l7 4" stroke="#FFF" stroke-width="3"/>
<path d="M36 74c-16 0-20-12-18-24 12 2 18 10 18 24zM36 74c0-14 8-20 18-20 0 12-6 20-18 20z" fill="#47B62A"/>
<path d="M24 74h24l-4 20H28z" fill="#DE7319"/>
${pupils.join('\n')}
</svg>`
}
