/** Finishes words without asking anybody, from what the page says and from its language. */
import { complete } from '../lexicon/complete.ts';
import { LEXICON_LANGS, modelFor } from '../lexicon/lexicon-file.ts';
import { lowerOf, sentences, splitCaret } from '../lexicon/tokens.ts';
import { addText, DOC_WEIGHT } from '../lexicon/word-model.ts';
import { splitAtCaret } from '../reading/caret-text.ts';
import { writtenLang } from '../reading/written-language.ts';
import { caretPlace, endsThere, isInCell, isOff } from './caret-spot.ts';
import { idle } from './idle.ts';
import type { Autocomplete, AutocompleteState } from './state.ts';

/** More of a line says nothing about its last word. */
const LOOKED_AT = 400;
const MOST_LEARNT = 5000;

/** Answers whether it shows one. */
export function localSuggest(partner: Autocomplete): boolean {
  const { state, ghost } = partner;
  if (state.suppressed || !state.words || state.lastInputDelete || isOff(partner)) return false;
  const place = caretPlace(partner);
  if (!place || isInCell(place)) return false;
  const { before, after } = splitAtCaret(place.block, place.r);
  const { prev, prefix } = splitCaret(before.slice(-LOOKED_AT));
  if (!prefix || !endsThere(after)) return false;
  const key = `${prev.slice(-2).join(' ')}|${lowerOf(prefix[0]!)}`;
  if (key !== state.rejectKey) {
    state.rejectKey = key;
    state.rejected.clear();
  }
  const found = complete(state.words, { prev, prefix, rejected: state.rejected });
  if (!found) return false;
  const { text, word } = found;
  return ghost.show({ block: place.block, before, text, word, mode: 'word', source: 'local' });
}

/** Reads the language's words, once for the frame, in pauses. */
export async function loadWords({ state, host }: Autocomplete): Promise<void> {
  if (isLoading) return;
  isLoading = true;
  await idle();
  const opening = (host.editingHost() ?? document.body).textContent.slice(0, MOST_LEARNT);
  const language = writtenLang(opening, host.locale?.() ?? '', (lang) => LEXICON_LANGS.has(lang));
  state.words = await modelFor(language, idle);
  hear(state, opening);
}

/** The sentence that was just finished. */
export function learn(partner: Autocomplete, before: string): void {
  const sentence = sentences(before.slice(-MOST_LEARNT)).at(-1);
  if (sentence) learnText(partner, sentence.join(' '));
}

/** The block before the caret's. */
export function learnBlockAbove(partner: Autocomplete, block: Element): void {
  const text = block.previousElementSibling?.textContent;
  if (text) learnText(partner, text.slice(0, MOST_LEARNT));
}

let isLoading = false;

function learnText({ state }: Autocomplete, text: string): void {
  if (!state.words || state.learned.has(text)) return;
  state.learned.add(text);
  addText(state.words, text, DOC_WEIGHT);
  hear(state, text);
}

/** Too few words say nothing about the language that they are in. */
const ENOUGH = 20;
const LEAST_KNOWN = 0.6;

/** Takes the words of the language away while the page is written in another one, where they would only be in the way. */
function hear(state: AutocompleteState, text: string): void {
  const { words, heard } = state;
  state.lexicon ??= words?.base ?? null;
  const { lexicon } = state;
  if (!words || !lexicon) return;
  for (const word of sentences(text).flat()) {
    heard.all++;
    if (lexicon.uni.has(lowerOf(word))) heard.known++;
  }
  const [declared] = document.documentElement.lang.toLowerCase().split('-');
  const isIts =
    heard.all < ENOUGH ? !declared || LEXICON_LANGS.has(declared) : heard.known >= LEAST_KNOWN * heard.all;
  if (isIts) words.base = lexicon;
  else delete words.base;
}
