interface Cover {
  title: string
  /** What is stored, whatever the picture is made of. */
  path: string
}

const toCover = ([name, title]: [string, string]): Cover => ({
  title,
  path: `/statics/channel/gallery-${name}.png`,
})

const illustrations = [
  'Busca',
  'Ciência',
  'Cloud',
  'Criatividade',
  'Finanças',
  'Foguete',
  'Ideia',
  'Pensamentos',
  'Resultados',
  'Reunião',
  'Trabalho',
  'Vendas',
]

const images = {
  alegria: 'Alegria',
  animais: 'Animais',
  arte: 'Arte',
  aventura: 'Aventura',
  bemestar: 'Bem estar',
  comunicacao: 'Comunicação',
  conhecimento: 'Conhecimento',
  educacao: 'Educação',
  inovacao: 'Inovação',
  negocios: 'Negócios',
  pessoas: 'Pessoas',
  vendas: 'Vendas',
}

export const gallery = {
  illustrations: illustrations.map((title, index) =>
    toCover([`illustration-${String(index + 1).padStart(2, '0')}`, title]),
  ),
  images: Object.entries(images).map(([name, title]) => toCover([`imagem-${name}`, title])),
}
