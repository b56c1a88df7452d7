/** Holds the connections of `connectInThread`. Each comes with a port of its own, and null on that port closes it. */
addEventListener('message', ({ data: address, ports: [port] }: MessageEvent<string>) => {
  const socket = new WebSocket(address)
  const tell = (event: SocketEvent) => port!.postMessage(event)
  socket.onopen = () => tell({ is: 'opened' })
  socket.onmessage = ({ data }) => tell({ is: 'received', text: String(data) })
  socket.onclose = () => {
    tell({ is: 'closed' })
    port!.close() // an open port would keep everything that it refers to
  }
  port!.onmessage = ({ data }: MessageEvent<string | null>) => (data === null ? socket.close() : socket.send(data))
})

export type SocketEvent = { is: 'opened' | 'closed' } | { is: 'received'; text: string }
