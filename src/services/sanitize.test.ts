// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { sanitizeHtml } from './sanitize'
import { frameSandbox } from './writtenAddresses'

const dot =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='

test.each([
  // Code in elements and attributes
  ['<script>alert(1)</' + 'script>', ''],
  ['<scr<script></script>ipt>alert(1)</script>', 'ipt&gt;alert(1)'],
  ['<img src="/a.png" onerror="alert(1)">', '<img src="/a.png">'],
  ['<img src=x onerror=alert(1)//', ''],
  ['<p onclick="alert(1)" onmouseover=alert(1)>a</p>', '<p>a</p>'],
  ['<svg onload="alert(1)"><script>alert(1)</script></svg>', ''],
  ['<math><mtext><table><mglyph><style><img src onerror=alert(1)>', ''],
  ['<noscript><p title="</noscript><img src=x onerror=alert(1)>">', '<p></p>'],
  ['<details open ontoggle=alert(1)>a</details>', 'a'],
  ['<video><source onerror="alert(1)"></video><audio src=x onerror=alert(1)>', ''],
  ['<object data="javascript:alert(1)"></object><embed src="javascript:alert(1)">', ''],
  ['<template><img src=x onerror=alert(1)></template>', ''],
  // Addresses that run something
  ['<a href="javascript:alert(1)">a</a>', '<a>a</a>'],
  ['<a href=" java\nscript:alert(1)">a</a>', '<a>a</a>'],
  ['<a href="&#106;avascript&colon;alert(1)">a</a>', '<a>a</a>'],
  ['<a href="data:text/html,<script>alert(1)</script>">a</a>', '<a>a</a>'],
  ['<a href="vbscript:msgbox(1)">a</a>', '<a>a</a>'],
  ['<a href="//evil.example">a</a>', '<a rel="noopener noreferrer">a</a>'],
  [`<img src="data:image/svg+xml;base64,PHN2Zy8+">`, '<img>'],
  // Addresses that end the reader's session
  ['<a href="#/logout">a</a>', '<a rel="noopener noreferrer">a</a>'],
  ['<a href="/LOGOUT">a</a>', '<a rel="noopener noreferrer">a</a>'],
  [`<a href="http://${location.host}/#/lo\ngout">a</a>`, '<a rel="noopener noreferrer">a</a>'],
  ['<a href="https://horizonte.morvish.example/logout">a</a>', '<a rel="noopener noreferrer">a</a>'],
  ['<a href="#/login?a=%zz&redirect=/%6Cogout">a</a>', '<a rel="noopener noreferrer">a</a>'],
  ['<a href="#/sso?token=expired">a</a>', '<a rel="noopener noreferrer">a</a>'],
  ['<a href="/recovery/a-token">a</a>', '<a rel="noopener noreferrer">a</a>'],
  ['<a href="#/invite/a-token">a</a>', '<a rel="noopener noreferrer">a</a>'],
  ['<a href="https://horizonte.morvish.example/mobile/invite/1">a</a>', '<a rel="noopener noreferrer">a</a>'],
  // Pages that would take the place of the app
  [
    '<a href="https://evil.example" target="_top">a</a>',
    '<a href="https://evil.example" target="_blank" rel="noopener noreferrer">a</a>',
  ],
  [
    '<a href="/\\evil.example">a</a>',
    '<a href="/\\evil.example" rel="noopener noreferrer" target="_blank">a</a>',
  ],
  // A footnote, which is no page
  ['<a href="#_ftn1">1</a>', '<a rel="noopener noreferrer">1</a>'],
  // Frames
  ['<iframe src="javascript:alert(1)"></iframe>', ''],
  ['<iframe srcdoc="<script>alert(1)</script>"></iframe>', ''],
  [`<iframe src="//${location.host}/#/logout"></iframe>`, ''],
  [`<iframe src="https://${location.host}/#/logout"></iframe>`, ''],
  ['<iframe src="https://horizonte.morvish.example/logout"></iframe>', ''],
  [
    '<iframe src="https://v.example/1" allow="camera; microphone"></iframe>',
    `<iframe src="https://v.example/1" sandbox="${frameSandbox}"></iframe>`,
  ],
  // A text that poses as the app, or moves what is around it
  [
    '<div style="position: fixed; inset: 0; z-index: 9; color: red">a</div>',
    '<div style="color: red;">a</div>',
  ],
  ['<p style="background-image: url(https://evil.example/x)">a</p>', '<p>a</p>'],
  ['<p style="color: red; border-image: url(https://evil.example/x)">a</p>', '<p style="color: red;">a</p>'],
  [
    '<p style="vertical-align: -9000px; border-top-width: 90em; color: red">a</p>',
    '<p style="color: red;">a</p>',
  ],
  ['<div class="fullscreen bg-white z-max">a</div>', '<div>a</div>'],
  ['<form action="https://evil.example"><input name="password"><button>Entrar</button></form>', 'Entrar'],
  ['<style>body { display: none }</style><link rel="stylesheet" href="//evil.example">', ''],
  ['<base href="https://evil.example/"><meta http-equiv="refresh" content="0;url=//evil.example">', ''],
  ['<img name="body" id="getElementById" src="/a.png">', '<img src="/a.png">'],
])('%s is made harmless', (attack, harmless) => {
  expect(sanitizeHtml(attack)).toBe(harmless)
})

test.each([
  '<p>Olá, <strong>turma</strong>! <em>Bom</em> <u>trabalho</u> &amp; <s>nada</s> mais 😀</p><p><br></p>',
  '<h1>Um</h1><h2>Dois</h2><h3>Três</h3><h4>Quatro</h4><blockquote>Citação</blockquote>',
  '<p><span class="ql-size-huge" style="color: rgb(230, 0, 0); background-color: #ffebcc">Cor</span></p>',
  '<p class="ql-align-center">Centro</p><p style="text-align: right;">Direita</p><p class="ql-indent-2">Recuo</p>',
  '<ul><li>Um<ol><li>Dois</li></ol></li></ul><ul><li class="ql-indent-1">Três</li></ul>',
  '<ol><li data-list="bullet">Um</li></ol><ul data-checked="true"><li>Feito</li></ul>',
  '<pre class="ql-syntax" spellcheck="false">let a = 1\n  b()</pre><p><code>c</code> x<sub>2</sub> y<sup>3</sup></p>',
  '<p><a href="https://escola.example/a?b=1" target="_blank" rel="noopener noreferrer">Link</a></p>',
  '<p><a href="https://forum.example/logout" target="_blank" rel="noopener noreferrer">Outro sistema</a></p>',
  '<p><a href="/invite-cycle?t=1" rel="noopener noreferrer">Participe</a></p>',
  '<p><a href="#/channels/sso" rel="noopener noreferrer">Saúde e segurança ocupacional</a></p>',
  '<p><img class="ql-img" src="https://arquivos.example/1.png" width="240" alt="Mapa"></p>',
  `<p><img src="${dot}"></p>`,
  '<table border="1" style="width: 100%; border: 1px solid #000"><tbody><tr><th colspan="2" scope="col">a</th></tr>' +
    '<tr><td data-row="row-1">b</td><td rowspan="2" style="width: 50px">c</td></tr></tbody></table>',
  '<iframe class="ql-video" frameborder="0" allowfullscreen="true" allow="autoplay; encrypted-media" ' +
    `src="https://www.youtube.com/embed/abc?showinfo=0" width="400" sandbox="${frameSandbox}"></iframe>`,
])('%s stays as it was written', (text) => {
  // The order of the attributes is of no account.
  const tree = (html: string) => new DOMParser().parseFromString(html, 'text/html').body
  expect(tree(sanitizeHtml(text)).isEqualNode(tree(text)), sanitizeHtml(text)).toBe(true)
})

test.each(['http://v.example/1', '//v.example/1'])('the player at %s is asked for safely', (address) => {
  expect(sanitizeHtml(`<iframe src="${address}"></iframe>`)).toContain('src="https://v.example/1"')
})
