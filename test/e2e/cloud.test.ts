/*
 * Makes an account in the app's local cloud and then, from inside the page, uses the addresses in
 * tessaryApi.environment to fetch that account, read the feature flags and exchange a message over
 * the events socket.
 */
import { expect, test } from 'vitest'
import { createAccount } from '../../platform/cloud/testing.ts'
import { startApp } from './app.ts'

test('the page reaches the cloud on this machine: its account, its flags, its events socket', async () => {
  await using app = await startApp()
  const token = await createAccount(app.cloud!, { email: 'anna@example.com', password: 'sheep over hedges' })
  const answers = await app.page.evaluate(async token => {
    const { coreGatewayApiUrl, coreGatewayWebSocketUrl, featureFlagsUrl } = tessaryApi.environment
    const headers = { Authorization: `Bearer ${token}`, 'Content-Type': 'application/vnd.api+json' }
    const user = await (await fetch(`${coreGatewayApiUrl}/user`, { headers })).json()
    const { toggles } = await (await fetch(featureFlagsUrl)).json()
    const socket = new WebSocket(`${coreGatewayWebSocketUrl}/events/rt`)
    // Errors resolve the promise as well, so a socket that cannot connect shows up as 'refused' in
    // the comparison instead of leaving the test to run out of time.
    const pong = await new Promise(resolve => {
      socket.onopen = () => socket.send('ping')
      socket.onmessage = ({ data }) => resolve(data)
      socket.onerror = () => resolve('refused')
    })
    return [user.data.attributes.email, toggles.length > 30, pong]
  }, token)
  expect(answers).toEqual(['anna@example.com', true, 'pong'])
})
