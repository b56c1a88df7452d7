// The cloud as a process of its own: node main.ts DATA_FOLDER VERSION PORT, or "held" where whoever starts it holds the
// port and hands it over as its first open file. Says where it listens and with which key its updates are checked, in one
// line of JSON, and ends when its standard input does: whoever started it is gone then.
import { startServer } from './server.ts'

const [dataFolder, version, port] = process.argv.slice(2)
if (!dataFolder || !version || !port) {
  console.error('Tell the data folder, the version of the application and a port')
  process.exit(2)
}
process.stdin.resume().on('end', () => process.exit())
const place = port === 'held' ? { fd: 3 } : { host: '127.0.0.1', port: Number(port) }
const { address, updateKey } = await startServer(dataFolder, version, place)
console.log(JSON.stringify({ address, updateKey }))
