import { existsSync } from 'node:fs'
import { readSettings } from '../src/platform/settings'
import { startSample } from './server'

if (existsSync('.env')) process.loadEnvFile()
const port = Number(process.env.PORT || 8080)
const page = process.argv.includes('--kit') ? 'kit/index.html' : undefined

try {
  const settings = readSettings(process.env)
  const sample = await startSample({ port, settings, dev: process.argv.includes('--dev'), page })
  const { DEFAULT_SUBDOMAIN, INSTITUTION_DOMAIN } = settings
  const institution = INSTITUTION_DOMAIN === DEFAULT_SUBDOMAIN ? 'horizonte' : INSTITUTION_DOMAIN
  const partnerForm =
    institution === 'dalquin' ? `\nSign-up through a partner:\n  ${sample.links.partnerForm}\n` : ''
  console.log(`
  http://${institution}.localhost:${port}

Accounts at @escola.example, password aprender123:
  admin, editora, gestora, super   administrator, editor, manager, super-administrator
  mentora, professor               teachers; professor has notifications
  camila.rezende                   takes part in a cycle that she mentors
  rede                             works in three institutions
  diretora                         administrator of Colégio Aurora, where nothing is made yet
  secretaria                       administrator of Escola Ipê, which has no colours of its own
  nova, semnome                    make their first profile
  convidada, bloqueada, importada  are turned away, each in its own way
At @parceiro.example, or by login name after INSTITUTION_DOMAIN=parceiro npm start:
  sincronizada, desatualizada, recusada, sememail   signed in by another system
At @escola.example, in the open community after INSTITUTION_DOMAIN=dalquin npm start:
  pendente, expirada               have yet to type the code of a mail

Single sign-on as mentora:
  ${sample.links.singleSignOn}
Invitations to Escola Horizonte, and to Instituto Parceiro with its own sign-in:
  ${sample.links.invitation}
  ${sample.links.partnerInvitation}
Sign-up for a public cycle:
  ${sample.links.publicCycle}
An invitation that was used, and a cycle that is closed:
  ${sample.links.usedInvitation}
  ${sample.links.closedCycle}
${partnerForm}
"n" and Enter sends professor a notification. Ctrl+C ends the server.`)

  // Files that people have sent go with the server.
  for (const signal of ['SIGINT', 'SIGTERM'])
    process.once(signal, () => sample.close().then(() => process.exit()))
  process.stdin.on('data', (line) => {
    if (line.toString().trim().toLowerCase() === 'n') sample.notify('professor')
  })
} catch (error) {
  const { code, message } = error as NodeJS.ErrnoException
  console.error(
    code === 'EADDRINUSE'
      ? `Port ${port} is taken by another program. Choose another one: PORT=${port + 1} npm start`
      : message,
  )
  process.exit(1)
}
