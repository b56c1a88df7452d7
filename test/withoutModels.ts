// When loaded before a program (`node --import`), this makes the machine behave as if it could not run the models.
import { registerHooks } from 'node:module'

registerHooks({
  resolve(specifier, context, next) {
    if (specifier === 'onnxruntime-node') throw new Error('The specified module could not be found')
    return next(specifier, context)
  },
})
