// The English texts that are here so far. Each file of code brings those whose keys it names: the build writes the call
// into it (`scripts/texts-with-code.ts`), so a text is here before anything can ask for it.

export const ENGLISH: Record<string, string> = {};

export function addEnglish(texts: Record<string, string>): void {
  Object.assign(ENGLISH, texts);
}
