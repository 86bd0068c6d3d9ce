/** The request state of a store or of one area of it, kept beside an error text. */
export type LoadStatus = 'idle' | 'loading' | 'success' | 'error'
