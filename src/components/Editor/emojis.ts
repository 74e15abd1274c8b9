import { Delta, Quill, type Range } from './formats'

/** Each with the name that people type between colons, and the one that is read out. */
export const emojis = `
😀 grinning sorriso
😃 smiley sorriso aberto
😄 smile sorriso com olhos alegres
😁 grin sorriso radiante
😂 joy chorando de rir
🤣 rofl rolando de rir
😊 blush sorriso tímido
😉 wink piscadela
😍 heart_eyes apaixonado
😘 kissing_heart beijo
🤗 hugs abraço
🤔 thinking pensativo
😎 sunglasses óculos de sol
🤩 star_struck maravilhado
🥳 partying_face festa
😇 innocent inocente
🙂 slightly_smiling_face sorriso leve
😐 neutral_face neutro
😴 sleeping dormindo
😅 sweat_smile alívio
😢 cry triste
😭 sob chorando
😮 open_mouth surpreso
😱 scream assustado
😕 confused confuso
😬 grimacing sem jeito
😡 rage bravo
🤯 exploding_head cabeça explodindo
👍 +1 positivo
👎 -1 negativo
👏 clap palmas
🙌 raised_hands mãos para cima
🙏 pray obrigado
🤝 handshake aperto de mãos
👋 wave aceno
✌️ v paz
🤞 crossed_fingers dedos cruzados
👌 ok_hand ok
💪 muscle força
👇 point_down para baixo
👉 point_right para a direita
✍️ writing_hand escrevendo
❤️ heart coração
💙 blue_heart coração azul
💚 green_heart coração verde
💛 yellow_heart coração amarelo
💜 purple_heart coração roxo
💔 broken_heart coração partido
⭐ star estrela
✨ sparkles brilhos
🔥 fire fogo
🎉 tada comemoração
🎈 balloon balão
🎁 gift presente
🏆 trophy troféu
🏅 medal_sports medalha
🎯 dart alvo
🚀 rocket foguete
💡 bulb ideia
📚 books livros
📖 book livro aberto
📝 memo anotação
✏️ pencil2 lápis
🎓 mortar_board formatura
🏫 school escola
💻 computer computador
📅 date calendário
📌 pushpin alfinete
📎 paperclip clipe
🔍 mag lupa
⏰ alarm_clock despertador
⏳ hourglass_flowing_sand ampulheta
✅ white_check_mark feito
❌ x errado
❗ exclamation exclamação
❓ question pergunta
⚠️ warning atenção
🌱 seedling muda
🌎 earth_americas planeta
☀️ sunny sol
🌈 rainbow arco-íris
☕ coffee café
⚽ soccer futebol
🎵 musical_note música
`
  .trim()
  .split('\n')
  .map((line) => {
    const [emoji, name, ...label] = line.split(' ')
    return { emoji, name, label: label.join(' ') }
  })

/** For the control's keyboard: the second colon of `:heart:` turns it into one. */
export const typedEmoji = {
  key: ':',
  shiftKey: null,
  collapsed: true,
  format: { 'code-block': false },
  prefix: /:[\w+-]+$/,
  handler(this: { quill: Quill }, { index }: Range, { prefix }: { prefix: string }) {
    const typed = prefix.slice(prefix.lastIndexOf(':'))
    const emoji = emojis.find(({ name }) => typed === `:${name}`)?.emoji
    if (!emoji) return true
    const start = index - typed.length
    this.quill.updateContents(
      new Delta().retain(start).delete(typed.length).insert(emoji),
      Quill.sources.USER,
    )
    this.quill.setSelection(start + emoji.length)
    return false
  },
}
