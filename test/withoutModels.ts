// Loaded before a program (`node --import`), this makes the machine one on which no models run.
import { registerHooks } from 'node:module'

registerHooks({
  resolve(specifier, context, next) {
    if (specifier === 'onnxruntime-node') throw new Error('The specified module could not be found')
    return next(specifier, context)
  },
})
