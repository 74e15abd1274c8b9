/*
 * Mounts the shared Button, Icon and Input and checks what a page relies on: class names, native
 * form submission, colours under the mouse, the tag that is rendered, and where attributes and
 * listeners end up. Tests that need real form or focus behaviour attach the component to the
 * document, since detached elements don't provide it.
 */
import { mount } from '@vue/test-utils'
import { describe, expect, test, vi } from 'vitest'
import { Button, Icon, Input } from '.'

describe('Button', () => {
  test.each([
    [{ flat: true }, ['remove-background']],
    [{ flat: true, flatBackground: true, inverted: true }, ['inverted']],
    [{ flat: true, inverted: true }, ['inverted', 'remove-background']],
    [{ disabled: true, size: 'large' as const }, ['disabled-button']],
  ])('%j carries %j', (props, modifiers) => {
    // Without a size the class is "-normal"; the modifiers of the table leave it out.
    const size = `-${'size' in props ? props.size : 'normal'}`
    const button = mount(Button, { props })
    // Both lists are sorted, so order is free, but one class too many fails as well.
    expect(button.classes().sort()).toEqual([size, ...modifiers, 'morvish-button'].sort())
  })

  test.each([{ loading: true }, { disabled: true }, {}])(
    'with %j submits its form only when it can',
    async (props) => {
      // Keeps the test environment from carrying out the submission itself.
      const submit = vi.fn((event: Event) => event.preventDefault())
      const form = document.createElement('form')
      document.body.append(form)
      form.addEventListener('submit', submit)
      const button = mount(Button, { props, attrs: { id: 'save' }, attachTo: form })
      // A native click, so that the browser's own rules decide whether the form is submitted; the
      // selector also proves that the id reaches the button element.
      button.get<HTMLButtonElement>('button#save').element.click()
      const isFree = Object.keys(props).length === 0
      expect(submit).toHaveBeenCalledTimes(isFree ? 1 : 0)
      expect(button.emitted('click') ?? []).toHaveLength(isFree ? 1 : 0)
    },
  )
})

describe('Icon', () => {
  const close = { type: 'material', matIconName: 'close' } as const

  test('takes the names of glyphs with blanks', () => {
    const draw = (matIconName: 'keyboard arrow right' | 'keyboard_arrow_right') =>
      mount(Icon, { props: { type: 'material', matIconName } })
        .get('svg')
        .html()
    expect(draw('keyboard arrow right')).toBe(draw('keyboard_arrow_right'))
  })

  // Without a hover colour the icon has to keep its own, red, under the mouse.
  test.each([
    [undefined, 'red'],
    ['blue', 'blue'],
  ])('with the hover colour %s turns %s under the mouse', async (hoverColor, expected) => {
    const icon = mount(Icon, { props: { ...close, color: 'red', hoverColor } })
    await icon.trigger('mouseenter')
    expect((icon.element as HTMLElement).style.color).toBe(expected)
    await icon.trigger('mouseleave')
    expect((icon.element as HTMLElement).style.color).toBe('red')
  })

  test('is a button only where a click is heard', () => {
    expect(mount(Icon, { props: close }).element.tagName).toBe('SPAN')
    expect(mount(Icon, { props: close, attrs: { onClick: () => {} } }).element.tagName).toBe('BUTTON')
  })
})

test('Input hands attributes and listeners to the field and tells its errors', async () => {
  const onBlur = vi.fn()
  const input = mount(Input, {
    attachTo: document.body,
    props: { name: 'email', autocomplete: 'username' },
    attrs: { autocapitalize: 'none', onBlur },
  })
  const field = input.get('input')
  // `spellcheck` isn't handed in above: the component sets it by itself.
  expect(field.attributes()).toMatchObject({
    name: 'email',
    autocomplete: 'username',
    autocapitalize: 'none',
    spellcheck: 'false',
  })
  await field.setValue('ana')
  expect(input.emitted('update:modelValue')).toEqual([['ana']])
  field.element.focus()
  field.element.blur()
  // Polls, so a listener that is called somewhat later than the event still counts.
  await vi.waitFor(() => expect(onBlur).toHaveBeenCalledOnce())
  await input.setProps({ errorMessages: ['Digite seu nome', 'Curto demais'] })
  expect(input.findAll('[role=alert]').map((message) => message.text())).toEqual([
    'Digite seu nome',
    'Curto demais',
  ])
  // The attribute has to hold a single id, that of an element in the document containing the
  // message.
  expect(document.getElementById(field.attributes('aria-describedby')!)!.textContent).toContain(
    'Digite seu nome',
  )
})
