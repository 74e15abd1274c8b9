/*
 * Checks how a message is joined to the reason for an outage, and that a refusal leaves it as it
 * was.
 */
import { expect, test } from 'vitest'
import { explainFailure } from './failures'

const reason = 'Verifique sua conexão com a internet.'

// The full stop goes before closing markup, `Ana</strong>` becoming `Ana.</strong>`; a message
// that already ends in punctuation, even inside a tag, gets no second one.
test.each([
  ['Erro ao remover nivelamento', `Erro ao remover nivelamento. ${reason}`],
  ['Erro ao remover vídeo.', `Erro ao remover vídeo. ${reason}`],
  ['O vídeo não foi enviado!', `O vídeo não foi enviado! ${reason}`],
  ['Não foi possível salvar…', `Não foi possível salvar… ${reason}`],
  ['Erro ao remover <strong>Ana</strong>', `Erro ao remover <strong>Ana.</strong> ${reason}`],
  ['<p>Erro ao remover a turma.</p>', `<p>Erro ao remover a turma.</p> ${reason}`],
])('without an answer "%s" goes on with the reason', (message, told) => {
  expect(explainFailure(message, { ok: false, problem: 'NETWORK_ERROR' })).toBe(told)
  expect(explainFailure(message, { ok: false, problem: 'CLIENT_ERROR', status: 422 })).toBe(message)
})
