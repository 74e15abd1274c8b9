/*
 * Checks that a bad setting is refused by name, and that the example file and the defaults agree.
 */
import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { readSettings, settingNames } from './settings'

test.each([
  [{ MAX_RETRIES_CUSTOM_LOGIN: 'muitas' }, 'MAX_RETRIES_CUSTOM_LOGIN'],
  [{ API_URL: 'api.example/' }, 'API_URL'],
  [{ DEFAULT_SUBDOMAIN: '' }, 'DEFAULT_SUBDOMAIN'],
  [{ PLAYER_HOSTS: 'https://videos.example' }, 'PLAYER_HOSTS'],
  [{ FIREBASE_API_TOKEN: 'key' }, 'FIREBASE_PROJECT_ID'],
])('%o is an error that names %s', (given, name) => {
  expect(() => readSettings(given)).toThrow(name)
})

test('the example explains every setting, with its default', () => {
  const example = readFileSync('.env.example', 'utf8')
  const values = Object.fromEntries(
    [...example.matchAll(/^(\w+)=(.*)$/gm)].map(([, name, value]) => [name, value]),
  )
  // Equality works both ways: a setting that only the file or only the table has fails, as does a
  // differing default.
  expect(values).toEqual(readSettings({}))
  expect(settingNames.length).toBeGreaterThan(0)
})
