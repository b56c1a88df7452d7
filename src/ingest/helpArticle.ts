/** Of the help centre, about copying from memory cards. Without it there is no button that leads there. */
export const ingestArticle: string | undefined = import.meta.env.VITE_INGEST_ARTICLE
