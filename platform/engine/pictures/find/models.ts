import { createHash } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { InferenceSession } from 'onnxruntime-node'

const MODELS = {
  detect: '6c0256ccd3164f844736a401faf936ec2930764a87ae39442180887d0c5c8854',
  landmark: 'f10b0ba1d2a8a099adefede1ebf3733e44fe370715e7303dbeb7f59c02142258',
  eye: '1afcea006abc1ccac3c517022abde0aa092bed74ff3c9fe6878483ef9e6e38de',
  feature: '87aacdfe57510db2af90c0251df680e8eec88f122ee94712121d09bcaaaf3581',
}
type Name = keyof typeof MODELS
type Outputs = Record<string, Float32Array>

/**
 * The runtime of the models. Windows may lack Microsoft's Visual C++ runtime, which it needs, and it does not exist for
 * Macs with an Intel processor.
 */
const runtime = import('onnxruntime-node').catch(error => {
  console.warn(`No faces are found, as their models do not run here: ${error}`)
  return undefined
})
export const canRunModels = async () => (await runtime) !== undefined

/** Runs a model. This thread waits for it, so it is for workers only. */
export async function runModel(name: Name, shape: number[], input: Float32Array): Promise<Outputs> {
  const { Tensor } = (await runtime)!
  const session = await (sessions[name] ??= load(name))
  const outputs = await session.run({ input: new Tensor('float32', input, shape) })
  return Object.fromEntries(Object.entries(outputs).map(([key, tensor]) => [key, tensor.data as Float32Array]))
}
const sessions: { [Key in Name]?: Promise<InferenceSession> } = {}

async function load(name: Name): Promise<InferenceSession> {
  const model = await readFile(join(import.meta.dirname, 'models', `${name}.onnx`))
  if (createHash('sha256').update(model).digest('hex') !== MODELS[name]) {
    throw new Error(`The face model "${name}" is damaged: install the application again`)
  }
  const { InferenceSession } = (await runtime)!
  return InferenceSession.create(model, { logSeverityLevel: 3, intraOpNumThreads: 1, interOpNumThreads: 1 })
}
