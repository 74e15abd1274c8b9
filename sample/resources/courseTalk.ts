type Comment = [login: string, text: string]

/** A comment with what answers it, from the first to the last. */
type Thread = [login: string, text: string, ...replies: Comment[]]

/** What is said of an activity, by its title or its question, from the oldest to the newest. */
export const talk: Record<string, Thread[]> = {
  'Boas-vindas': [
    ['adriana.lopes', 'Olá! Sou Adriana, do 1º ano. Ansiosa para começar.'],
    ['caio.rocha', 'Bom dia, pessoal! Caio, 2º ano, turma da manhã.'],
    ['bruna.camargo', 'Minha turma adora cantar. Já anotei a ideia de partir das cantigas.'],
    ['heitor.valenca', 'Alguém mais dá aula em turma multisseriada? Vamos trocar figurinhas.'],
    ['davi.leal', 'Comecei o caderno de observações hoje mesmo.'],
    ['elisa.marques', 'Gostei da imagem: é a cara da minha sala depois do recreio!'],
    ['gabriela.moura', 'Vinte minutos por módulo cabem no meu planejamento de sexta.'],
    [
      'iara.potiguara',
      'Na nossa escola trabalhamos em duas línguas. Vou contar aqui como as rimas aparecem em cada uma.',
    ],
    ['felipe.azevedo', 'Fiz a roda de rimas com o 1º ano. O nome dos colegas rende muito.'],
    ['aline.cardoso', 'Uma aluna minha descobriu sozinha que “Ana” está dentro de “banana”.'],
    ['camila.rezende', 'Quem quiser, tenho uma lista de parlendas por tema. É só pedir.'],
    ['caio.rocha', 'Eu quero, Camila!'],
    ['adriana.lopes', 'Também quero a lista, por favor.'],
    ['davi.leal', 'Vocês deixam as crianças corrigirem umas às outras?'],
    ['bruna.camargo', 'Deixo, mas combinamos antes: primeiro dizer o que entendeu.'],
    ['heitor.valenca', 'Encontrei um acervo de cantigas: https://escola.example/cantigas'],
    ['elisa.marques', 'Obrigada pelo link, Heitor. Já usei duas.'],
    ['gabriela.moura', 'O que vocês fazem com quem ainda não fala na roda?'],
    ['felipe.azevedo', 'Aqui funciona deixar que respondam em dupla.'],
    ['iara.potiguara', 'Hoje a turma inventou uma rima nova. Escrevemos no mural.'],
    [
      'aline.cardoso',
      'Pergunta para todo mundo: que cantiga nunca falha com a sua turma?',
      ['caio.rocha', '“Ciranda, cirandinha”. Sempre.'],
      ['bruna.camargo', '“O sapo não lava o pé”, trocando as vogais.'],
      ['davi.leal', 'Boa, Bruna! As vogais trocadas rendem uma aula inteira.'],
      ['elisa.marques', '“Pirulito que bate, bate”, com palmas.'],
      ['felipe.azevedo', 'Aqui é “Fui no Itororó”.'],
      ['gabriela.moura', '“Escravos de Jó” com copos de plástico: barulhento e perfeito.'],
      ['heitor.valenca', 'Anotei todas. Obrigado!'],
    ],
    ['camila.rezende', 'Terminei o primeiro módulo. A apresentação das hipóteses vai para a parede da sala.'],
    [
      'professor',
      'Dou aula para o 3º ano e ainda tenho quatro crianças que não leem. Vim por elas.',
      ['camila.rezende', 'Veio ao lugar certo, Rafael. Conte como vai indo!'],
    ],
    ['adriana.lopes', 'Rafael, comigo ajudou muito começar pelos nomes da turma.'],
    ['iara.potiguara', 'Boa semana a todas e todos!'],
  ],
  'Uma leitura em roda': [
    ['bruna.camargo', 'A pausa antes de virar a página mudou a minha leitura.'],
    ['davi.leal', 'Reparei que ela não responde às perguntas: devolve para a turma.'],
  ],
  'Uma história que ficou': [
    ['elisa.marques', 'Minha avó contava a do saci na varanda, sempre quando faltava luz.'],
    [
      'caio.rocha',
      'Meu pai inventava histórias com os nomes dos vizinhos. Eu só descobri anos depois!',
      ['gabriela.moura', 'Que ideia boa para levar à turma!'],
    ],
    ['aline.cardoso', 'A professora da 1ª série lia um capítulo por dia. Ninguém faltava às sextas.'],
  ],
  'A pausa certa': [['felipe.azevedo', 'Testei hoje. Sete segundos parecem uma eternidade.']],
  // The two oldest are approved.
  'Uma página, três perguntas': [
    ['camila.rezende', 'Eu teria perguntado: “Quem mais está nesta página e ainda não falou?”'],
    ['davi.leal', 'A terceira pergunta é a melhor porque não tem resposta no texto.'],
    ['aline.cardoso', 'Minha turma é de 28. Alguém consegue ouvir todo mundo numa roda só?'],
    ['caio.rocha', 'Eu pararia antes, na página do barco. Ali eles já estavam cochichando.'],
    ['bruna.camargo', 'E se ninguém responde? Eu conto até dez por dentro, mas dá um nervoso…'],
    ['elisa.marques', 'Adorei ela não dizer “muito bem” depois de cada resposta!!'],
    ['felipe.azevedo', 'Apostilas de leitura prontas em PDF, R$ 19,90. Me chama no particular 😉'],
    [
      'gabriela.moura',
      'Eu perguntaria “o que você faria no lugar dele?”.\nCom os pequenos funciona melhor do que “por quê”.',
    ],
    ['heitor.valenca', 'Qual é o nome do livro? Quero pedir para a biblioteca.'],
    [
      'iara.potiguara',
      'Aqui a gente lê primeiro em potiguara e depois em português. As perguntas mudam de uma língua para a outra, é lindo de ver.',
    ],
    ['adriana.lopes', 'Testei hoje no 1º ano: fizeram mais perguntas do que eu.'],
    ['camila.rezende', 'Heitor, acho que é “O barco de papel”. Tem na sala de leitura.'],
    ['felipe.azevedo', 'o áudio do vídeo está baixo só pra mim?'],
    ['caio.rocha', 'Três pausas na mesma página cansam. Eu faria uma só, bem escolhida.'],
  ],
  'Ler junto': [
    ['bruna.camargo', '“Cria o tempo para que ele aconteça”: vou colar essa frase no meu caderno.'],
  ],
  'O que abre uma sequência didática?': [
    ['professor', 'Sempre comecei pela lista de regras. Não à toa ninguém queria escrever…'],
  ],
  'Escrever para alguém': [
    ['aline.cardoso', 'Os leitores do nosso livro serão as crianças do 1º ano.'],
    ['adriana.lopes', 'Que bom! O nosso vai para a biblioteca do bairro.'],
  ],
}

/** Who has applauded an activity, and how often. */
export const applause: Record<string, Record<string, number>> = {
  'Boas-vindas': {
    'aline.cardoso': 7,
    'camila.rezende': 5,
    'bruna.camargo': 4,
    'davi.leal': 3,
    'caio.rocha': 3,
    professor: 2,
    'elisa.marques': 2,
    'adriana.lopes': 1,
    'felipe.azevedo': 1,
    'gabriela.moura': 1,
    'heitor.valenca': 1,
    'iara.potiguara': 1,
  },
  'Uma história que ficou': { 'elisa.marques': 3, 'caio.rocha': 1, 'gabriela.moura': 1 },
  'Escrever para alguém': { 'aline.cardoso': 2 },
}

interface Written {
  /** Of one person after the other. */
  answers: string[]
  /** What those read whose answer was graded. */
  grade: [percent: number, text: string]
}

/** What people have written, by the question. */
export const written: Record<string, Written> = {
  'O que uma criança da sua turma já sabe sobre a escrita? Conte uma situação que mostre isso.': {
    answers: [
      '<p>A Luiza “leu” o cardápio da merenda para os colegas. Ela apontava cada linha e dizia uma comida: <strong>já sabe que o que está escrito diz sempre a mesma coisa.</strong></p>',
      '<p>O Tomás assina os desenhos com a primeira letra do nome e explica: “é o T de Tomás”.</p>',
    ],
    grade: [
      90,
      'Que bela observação!\nVocê notou o gesto de apontar: ele mostra que a Luiza já relaciona fala e escrita.\n\nNa próxima vez, pergunte a ela onde está escrito “arroz”.',
    ],
  },
  'Descreva a primeira aula da sua sequência: situação, leitor e tarefa.': {
    answers: [
      '<p>A turma vai escrever contos de assombração para ler às famílias na festa de junho. Começo contando um, no escuro, com uma lanterna.</p>',
      '<p>Vamos escrever um guia do bairro para quem acabou de chegar. Na primeira aula saímos para caminhar e cada dupla escolhe um lugar.</p>',
      '<p>As crianças do 5º ano escrevem histórias para as do 1º. Primeiro elas entrevistam os pequenos leitores.</p>',
    ],
    grade: [
      85,
      'A entrevista com os leitores é um começo excelente: dá sentido a tudo o que vem depois.\nCombine com a turma duas ou três perguntas antes.',
    ],
  },
  'Que gênero a sua turma ainda não escreveu, e como você o apresentaria?': {
    answers: [
      '<p>Cartas de leitor. Levo um jornal e pergunto: com o que vocês não concordam?</p>',
      '<p>Bilhetes. Começamos deixando um para a turma da tarde, que usa a mesma sala.</p>',
      '<p>Roteiro de teatro: a turma adora diálogos, mas ainda não sabe escrevê-los.</p>',
    ],
    grade: [
      100,
      'Partir do que a turma adora é o melhor caminho. Leiam um roteiro em voz alta antes de escrever.',
    ],
  },
}
