/** What people write in the course "Avaliação formativa": feedback on “O sol é quente e as planta gosta dele.” */
export const feedbacks = [
  '<p>Gostei de como você ligou o sol às plantas! Agora me conta: o que acontece com uma planta que fica no escuro?</p>',
  '<p>Você fez uma descoberta de cientista. Releia a frase em voz alta apontando cada palavra: tem uma que ficou sozinha no singular. Qual é?</p>',
  '<p>Já sei duas coisas sobre o sol por causa da sua frase. Qual seria a terceira?</p>',
  '<p>Que bom que você escreveu com as suas palavras. O próximo passo é só um: quando são muitas, a gente escreve “as plantas”.</p>',
  '<p>Muito bem a ideia!! Vamos olhar o fim das palavras <strong>as planta</strong>? Leia devagar comigo.</p>',
  '<p>Sua frase tem começo, meio e fim. E se a gente trocasse o “gosta dele” por um motivo?</p>',
  '<p>Eu entendi tudo o que você quis dizer.</p><p>Para amanhã: escolha uma planta do pátio e escreva por que <em>ela</em> gosta do sol.</p>',
  '<p>Parabéns por usar o “e” para juntar duas ideias. Qual das duas você observou na nossa horta?</p>',
  '<p>Você lembrou da aula da horta, né? Desenhe a planta de manhã e de tarde e escreva o que mudou.</p>',
  '<p>Gostei! Só que o leitor que não viu a horta pode perguntar: como você sabe que elas gostam? Responda isso na próxima linha.</p>',
  '<p>O que funcionou: a frase diz algo verdadeiro e dá para ler de uma vez.</p><p>O que melhorar: combinar “as” com “planta”.</p>',
  '<p>Antes de corrigir eu perguntaria pra ela: “leia pra mim do jeito que você falaria”. Quase sempre a criança arruma sozinha.</p>',
  '<p>Sol e planta na mesma frase, que dupla boa. Você consegue colocar a água também?</p>',
  '<p>Eu não marcaria nada de vermelho. Diria: sua frase me deu vontade de ir ver a horta. Vamos conferir juntas a palavra <strong>planta</strong>?</p>',
  '<p>Você já usa letra maiúscula no começo e ponto no final, viu como cresceu? O próximo desafio é o <strong>s</strong> do plural.</p>',
  '<ol><li>Elogio: a ideia está clara.</li><li>Pergunta: todas as plantas gostam de sol?</li></ol><p>Só isso, senão ela não lembra de nada depois.</p>',
  '<p>Legal! Leia para um colega e veja se ele te faz alguma pergunta. Depois me mostra a segunda versão :)</p>',
  '<p>Você percebeu que o sol esquenta. Pesquise em casa: o que a planta faz com essa luz? Traga uma frase nova na quinta.</p>',
  '<p>Sua frase ficou boa e pode ficar ótima. Circule as palavras que falam de mais de uma coisa e confira se todas combinam.</p>',
  '<p>Que observação bonita. Eu guardaria essa frase no mural e pediria para a turma continuar a história da planta.</p>',
  '<p>Primeiro eu diria o que aprendi lendo. Depois pediria que ela contasse as plantas da frase: é uma ou são várias?</p>',
  '<p>Obrigada por me contar o que você viu na horta! Me ajuda com uma dúvida: era uma planta só ou eram muitas?</p>',
  '<p>Está claro que você entendeu a aula de ciências. Em português, falta um detalhe pequeno, bem no meio da frase. Achou?</p>',
]

type Row = [written: string, effect: string]

/** A feedback that worked, with what the student did next. */
export const helpful: Row[] = [
  [
    'Seu mapa tem legenda, dá para se achar nele. Falta mostrar onde fica o norte.',
    'Desenhou a rosa dos ventos e ensinou dois colegas.',
  ],
  [
    'Gostei do suspense no começo. Em que momento o leitor descobre o segredo?',
    'Mudou o final de lugar e quis ler para a turma.',
  ],
  [
    'Você acertou o cálculo. Agora explique para quem faltou ontem.',
    'Escreveu três passos e percebeu sozinho que um estava sobrando.',
  ],
  [
    'Seu parágrafo responde à pergunta. Escolha um exemplo da nossa visita ao museu.',
    'Voltou ao caderno de campo e colocou o exemplo do fóssil.',
  ],
  [
    'A conta está certa até a terceira linha. Confira a quarta com o ábaco.',
    'Achou o erro em dois minutos. Ficou todo orgulhoso.',
  ],
  [
    'Quando você lê alto, eu entendo tudo. Leve essa pausa para o texto com uma vírgula.',
    'Passou a ler em voz baixa antes de entregar.',
  ],
  [
    'Você ouviu a sua dupla antes de responder. Conte o que mudou na sua ideia.',
    'Escreveu “eu achava que… mas a Lívia me mostrou que…”.',
  ],
  [
    'O cartaz chama a atenção de longe. De perto, o que a pessoa precisa saber?',
    'Acrescentou o dia e a hora da feira.',
  ],
]

/** One that its author would give otherwise today. */
export const doubtful: Row[] = [
  ['Capriche mais!', 'Passou a limpo com a letra mais bonita e os mesmos erros.'],
  ['Muito bom! ⭐', 'Guardou o caderno. Nem leu, eu acho.'],
  ['Rever pontuação, parágrafos, ortografia e concordância.', 'Não mexeu em nada, era coisa demais.'],
  ['6,5', 'Perguntou quanto o colega tirou.'],
  ['Faltou atenção.', 'Disse que tinha prestado atenção sim. E tinha.'],
  ['Você é muito inteligente, parabéns!', 'Na atividade seguinte não quis arriscar, com medo de errar.'],
  ['Refazer.', 'Refez igualzinho.'],
  ['Está confuso, não entendi.', 'Apagou tudo e começou outro texto, bem mais curto.'],
]

type Grade = [percent: number, text: string]

/** What a moderator has said to three people, on one activity after the other. */
export const grades: Record<string, Grade[]> = {
  'adriana.lopes': [
    [
      90,
      'Adriana, que pergunta boa: ela faz a criança reler sem sentir que errou.\n\nSó cuidado para não dar a resposta junto (“ficou sozinha no singular”). Experimente parar em “tem uma que ficou sozinha”.',
    ],
    [
      80,
      'A diferença entre as duas está bem clara.\nNa segunda, o que você escreveria hoje no lugar? Vale testar ainda esta semana.',
    ],
    [100, 'Rubrica enxuta e com palavras que as crianças entendem. Já pode ir para a parede!'],
  ],
  'bruna.camargo': [
    [
      75,
      'Você elogia algo preciso, e isso já muda tudo. Lembre só da ordem: 1 elogio < 1 pergunta < 1 passo. O passo é o que fica.',
    ],
    [
      85,
      'Gostei da sinceridade na segunda linha, todo mundo já escreveu isso.\nConte na próxima reunião o que o estudante fez depois?',
    ],
  ],
  'elisa.marques': [
    [95, 'Um elogio, um passo. É isso, Elisa.'],
    [
      70,
      'A primeira está ótima.\nA segunda ainda fala do estudante, e não do trabalho: o que daria para melhorar naquele texto?',
    ],
    [90, 'Três níveis bem separados. Eu só trocaria “regular” por algo que diga o que já está lá.'],
  ],
}
