import { expect, test } from 'vitest'
import { storageKey } from './storageKey'
import { linkIn, webLink } from './webLink'

test.each([
  ['https://files.example/uploads/7/plano%20de%20aula.pdf', 'uploads/7/plano%20de%20aula.pdf'],
  ['https://files.example/a.pdf?signature=1', 'a.pdf'],
  ['/pictures/lesson-plan.pdf', 'pictures/lesson-plan.pdf'],
])('%s is %s in the storage', (address, key) => expect(storageKey(address)).toBe(key))

test.each([
  ['https://files.example/a.pdf', true],
  ['/pictures/a.pdf', true],
  ['javascript:alert(1)', false],
  [' javascript:alert(1)//https://a', false],
  ['data:text/html,<script>', false],
  ['', false],
])('%s is a link: %s', (address, isLink) => expect(webLink(address)).toBe(isLink ? address : undefined))

test.each([
  ['Está em https://a.example/plano de aula.pdf ', 'https://a.example/plano de aula.pdf'],
  ['javascript:alert(1)', undefined],
  [null, undefined],
])('%s leads to %s', (written, link) => expect(linkIn(written)).toBe(link))
