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
  /** The engine does it in the photographer's name: the request says who that is. */
  isSignedIn?: boolean
  /** May take seconds, since it reads a card, a catalog or the cloud: the page sends few of these at a time. */
  isSlow?: boolean
  /** Its body can have tens of megabytes: it is read by whoever needs it, and not by the one who answers all others. */
  isLarge?: boolean
}
export interface Operation<Input, Answer> extends Marks {
  method: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'
  /** Names after a colon are filled from `params`. */
  path: string
  /** Only in the types: what the operation takes and gives. */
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
