export interface Resource<Type extends string = string, Attributes = Record<string, unknown>> {
  type: Type
  id: string
  attributes: Attributes
  relationships?: Record<string, { data: { type: string; id: string } | { type: string; id: string }[] }>
}
export interface Document<Data, Included extends Resource<string, object> = Resource, Meta = Record<string, unknown>> {
  data: Data
  included?: Included[]
  meta?: Meta
  errors?: EngineError[]
}
export interface EngineError {
  id?: string
  status?: string
  title?: string
  detail?: string
  meta?: Record<string, unknown>
}

interface Marks {
  /** The engine acts in the photographer's name, so the request says who that is. */
  isSignedIn?: boolean
  /**
   * The operation may take seconds because it reads a card, a catalog or the cloud. The page sends only two of these at
   * a time: a browser has six connections, and a rating must not wait for one.
   */
  isSlow?: boolean
  /**
   * The body can have tens of megabytes. It is passed on as a file, so that reading it does not delay other answers.
   */
  isLarge?: boolean
}
export interface Operation<Input, Answer> extends Marks {
  method: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'
  /** Parts after a colon are filled from `params`. */
  path: string
  /** Exists only in the types: what the operation takes and returns. */
  readonly types?: (input: Input) => Answer
}
export type Params<Names extends string> = { params: Record<Names, string> }
export type Body<Data, Included = never> = { body: { data: Data; included?: Included[] } }
export type Query<Fields> = { query?: Fields }
export type Done = unknown

export function operation<Input, Answer>(
  method: Operation<Input, Answer>['method'],
  path: string,
  marks?: Marks,
): Operation<Input, Answer> {
  return { method, path, ...marks }
}
