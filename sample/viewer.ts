import type { ServerResponse } from 'node:http'
import { escapeHtml } from '../src/helpers/html'

/** The service that shows documents in a frame. This one knows a document by its name, and leads to it. */
export function viewDocument(response: ServerResponse, { searchParams }: URL) {
  const address = searchParams.get('url') ?? ''
  if (!/^https?:/.test(address) || !URL.canParse(address)) return void response.writeHead(400).end()
  const name = decodeURIComponent(new URL(address).pathname.split('/').at(-1)!)
  response.writeHead(200, { 'Content-Type': 'text/html; charset=utf-8' }).end(`<!doctype html>
<html lang="pt-BR">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${escapeHtml(name)}</title>
<style>
  body { margin: 0; min-height: 100vh; display: grid; place-items: center; background: #E0E0E0; font: 16px/1.5 sans-serif }
  main { box-sizing: border-box; width: min(78vw, 420px); aspect-ratio: 1 / 1.3; padding: 12%; background: #FFF; box-shadow: 0 2px 12px #0003 }
  h1 { margin: 0 0 16px; font-size: 20px; overflow-wrap: anywhere }
  i { display: block; height: 8px; margin: 12px 0; border-radius: 4px; background: #EEE }
</style>
<main>
  <h1>${escapeHtml(name)}</h1>
  <a href="${escapeHtml(address)}" target="_blank" rel="noopener">Abrir o documento</a>
  ${[100, 92, 97, 60].map((width) => `<i style="width: ${width}%"></i>`).join('')}
</main>
</html>`)
}
