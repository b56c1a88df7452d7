import { createRoot } from 'react-dom/client'
import type {} from '../shell/api.ts'

createRoot(document.getElementById('root')!).render(<main>Orvelle Tessary</main>)
tessaryApi.messages.on('confirm-app-quit', () => tessaryApi.messages.send('confirm-app-quit'))
tessaryApi.messages.send('analytics-ready')
