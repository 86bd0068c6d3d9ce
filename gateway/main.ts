/*
 * Serves the built client and the API from one process, with users kept in a state file. SIGINT
 * and SIGTERM close the gateway first, so users are saved before the process ends.
 */
import { existsSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { createGateway } from './createGateway'

const projectFile = (path: string) => fileURLToPath(new URL(`../${path}`, import.meta.url))
const port = Number(process.env.PORT ?? 4173)
const clientFolder = projectFile('dist')

if (!existsSync(`${clientFolder}/index.html`)) {
  console.error('There is no built client yet: run "npm run build" first.')
  process.exit(1)
}

try {
  const gateway = await createGateway({
    port,
    clientFolder,
    dataFile: projectFile('.gateway/state.json'),
  })
  console.info(`Corvane is running at ${gateway.url}`)
  for (const signal of ['SIGINT', 'SIGTERM'] as const) {
    process.once(signal, () => void gateway.close().then(() => process.exit(0)))
  }
} catch (failure) {
  // Only a taken port gets a hint; other failures surface with their stack.
  if ((failure as NodeJS.ErrnoException).code !== 'EADDRINUSE') throw failure
  console.error(`Port ${port} is taken. Choose another one: PORT=${port + 1} npm start`)
  process.exit(1)
}
