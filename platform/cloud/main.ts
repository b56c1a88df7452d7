// The cloud as a process of its own: node main.ts DATA_FOLDER VERSION [PORT]. Says where it listens and with which key
// its updates are checked, in one line of JSON, and ends when its standard input does: whoever started it is gone then.
import { startServer } from './server.ts'

const [dataFolder, version, port] = process.argv.slice(2)
if (!dataFolder || !version) {
  console.error('Tell the data folder and the version of the application')
  process.exit(2)
}
process.stdin.resume().on('end', () => process.exit())
const { address, updateKey } = await startServer(dataFolder, version, Number(port))
console.log(JSON.stringify({ address, updateKey }))
