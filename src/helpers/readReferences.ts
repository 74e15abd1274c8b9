import { plainText } from './plainText'

const reference = /&(#\d+|#x[\da-f]+|[a-z][a-z\d]*);/gi

/** "2 &lt; 3" reads "2 < 3". Markup stays the text that it is. */
export const readReferences = (text: string) => text.replace(reference, (found) => plainText(found))
