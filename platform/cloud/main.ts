// Runs the cloud as a separate process: node main.ts DATA_FOLDER VERSION PORT. PORT is "held" when the parent process
// holds the port and passes it on as the first open file. Prints its address and the key for its updates in one line of
// JSON. Ends when its standard input closes, because its parent process has then ended.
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
