/** The words of a language, fetched once for a frame. What can't be had isn't asked for again. */
import { frameLog } from '../../core/frame/frame-log.ts';
import { addLexicon, emptyModel, type LexiconFile, prefixRange, type WordModel } from './word-model.ts';

/** The languages that have a file. */
export const LEXICON_LANGS: ReadonlySet<string> = new Set(['en']);

/** So many words are read without a pause. */
const AT_ONCE = 2000;

const lexicons = new Map<string, LexiconFile | null>();
const lexiconsPending = new Map<string, Promise<LexiconFile | null>>();

export function lexiconFor(language: string): Promise<LexiconFile | null> {
  const known = lexicons.get(language);
  if (known !== undefined) return Promise.resolve(known);
  if (!LEXICON_LANGS.has(language)) return Promise.resolve(null);
  const pending = lexiconsPending.get(language) ?? load(language);
  lexiconsPending.set(language, pending);
  return pending;
}

/** A new model on top of a language, read in pieces so that no letter waits for it. */
export async function modelFor(language: string, pause: () => Promise<unknown>): Promise<WordModel> {
  const model = emptyModel();
  const lexicon = await lexiconFor(language);
  if (!lexicon) return model;
  const { vocab = [], ...phrases } = lexicon;
  for (let at = 0; at < vocab.length; at += AT_ONCE) {
    await pause();
    addLexicon(model, { vocab: vocab.slice(at, at + AT_ONCE) });
  }
  await pause();
  addLexicon(model, phrases);
  // Puts the words in order before the first letter needs them so.
  prefixRange(model.base!, ' ');
  return model;
}

async function load(language: string): Promise<LexiconFile | null> {
  let lexicon: LexiconFile | null = null;
  try {
    const answer = await fetch(`/static/lexicon/${language}.v1.json`, { credentials: 'omit' });
    if (answer.ok) lexicon = (await answer.json()) as LexiconFile;
  } catch {
    // Completing goes on with the page's own words.
  }
  lexicons.set(language, lexicon);
  lexiconsPending.delete(language);
  frameLog.debug('lexicon', language, lexicon?.vocab?.length ?? 0);
  return lexicon;
}
