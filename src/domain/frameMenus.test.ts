import { expect, test } from 'vitest'
import { getSidebarItems, getTabs, isWithin } from './frameMenus'

const all = { cycle: true, course: true, channel: true }
const nobody = { isAdmin: false, isEditor: false }

test.each([
  [all, nobody, 'Formação Cursos Canais'],
  [{ channel: true, cycle: false }, { isAdmin: false, isEditor: true }, 'Canais Relatórios'],
  [{ cycle: true }, { isAdmin: true, isEditor: true }, 'Formação Relatórios Grupos e Usuários'],
  [null, { isAdmin: true, isEditor: false }, 'Relatórios Grupos e Usuários'],
  [null, nobody, ''],
])('with %j, the sidebar offers %j: %s', (settings, roles, texts) => {
  expect(
    getSidebarItems(settings, roles)
      .map(({ text }) => text)
      .join(' '),
  ).toBe(texts)
})

test('an area is marked on all its pages', () => {
  const marked = (path: string) =>
    getSidebarItems(all, { isAdmin: true, isEditor: false })
      .filter((item) => isWithin(item, path))
      .map(({ text }) => text)
  expect(marked('/settings/groups')).toEqual(['Grupos e Usuários'])
  expect(marked('/courses/3/evaluation')).toEqual(['Cursos'])
  expect(marked('/user/profile')).toEqual([])
})

test.each([
  [all, ['viewer'], 'Formações Cursos Portfólio Canais Perfil'],
  [all, ['admin', 'gestor'], 'Formações Cursos Portfólio Canais Perfil'],
  [all, [], 'Formações Cursos Portfólio Canais Perfil'],
  [all, ['admin'], 'Cursos Portfólio Canais Perfil'],
  [all, ['editor', 'admin'], 'Cursos Portfólio Canais Perfil'],
  [null, ['viewer'], 'Portfólio Perfil'],
])('with %j, a phone has the tabs for %j: %s', (settings, roles, texts) => {
  expect(
    getTabs(settings, roles)
      .map(({ text }) => text)
      .join(' '),
  ).toBe(texts)
})
