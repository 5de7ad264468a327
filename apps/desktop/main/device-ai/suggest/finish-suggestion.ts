// Makes what the model wrote into the suggestion that a person sees at the caret.
import { elementKindFromWord } from '#shared/page/making/element-kinds.ts';
import {
  cleanSuggestion,
  dropRepeatOfNext,
  joinByDocument,
  rewriteOf,
} from '../../page-writing/suggestions/clean-suggestion.ts';
import { type SuggestionRead, wholeOfCut } from '../../page-writing/suggestions/read-suggestion.ts';
import { lineOf, type WriterInput } from '../../page-writing/writer/writer-input.ts';
import { checkSpecialLines } from './special-lines.ts';

export interface SuggestionFacts {
  input: WriterInput;
  /** The words that the answer was begun with. */
  words: string;
  opened: string;
  json: boolean;
  /** The page's text. */
  text0: string;
  datasets: readonly string[];
}

/**
 * Ends a stream. An empty suggestion comes with a reason; rewrite marks a line that replaces what
 * stands there, and block a planned element.
 */
export interface FinalEvent {
  done: true;
  suggestion: string;
  mode?: string;
  rewrite?: true;
  block?: true;
  reason?: 'expired' | 'empty' | 'error';
}

/**
 * The mode is left out when it isn't known yet, as when the context has expired before the ask was
 * read.
 */
export function nothingBecause(reason: NonNullable<FinalEvent['reason']>, mode?: string): FinalEvent {
  return { done: true, suggestion: '', ...(mode && { mode }), reason };
}

/**
 * Needs a blank and some text after the signs: "# Ferry" is a heading, "#ferry" and a bare "##"
 * aren't.
 */
const HEADING = /^#{1,6}\s+\S/;

/**
 * Runs on each partial as well as on the end, so it has to cope with text that stops anywhere. The
 * steps build on each other: repeated beginnings go first, then the blank at the caret is settled,
 * then the text is cleaned.
 */
export function finishSuggestion(text: string, { form }: SuggestionRead, facts: SuggestionFacts): string {
  const { input, words, opened, json, text0, datasets } = facts;
  const { before, after, next, mode, box, cell, taken, newWord, declined } = input;
  let suggestion = text;
  if (words && suggestion.startsWith(words)) suggestion = suggestion.slice(words.length);
  if (opened && suggestion.startsWith(opened)) suggestion = suggestion.slice(opened.length);
  if (newWord && /^[\p{L}\p{N}]/u.test(suggestion)) suggestion = ` ${suggestion}`;
  // After the step for a new word, so that its blank isn't doubled: with "the " before the caret,
  // " old" becomes "old" again.
  if (/\s$/.test(before)) suggestion = suggestion.replace(/^ +/, '');
  if (json && mode === 'word') suggestion = afterTypedWord(suggestion, before);
  suggestion = cleanSuggestion(suggestion, {
    before,
    after,
    mode,
    next,
    taken,
    form,
    room: box?.room ?? cell?.room,
    slide: box?.slide,
  });
  suggestion = dropRepeatOfNext(suggestion, next);
  if (words) suggestion = joinByDocument(suggestion, before, `${text0}\n${before}`);
  suggestion = checkSpecialLines(suggestion, datasets, elementKindFromWord, declined);
  return mode === 'sentence' && !box && !cell ? underHeading(suggestion, before) : suggestion;
}

/** The word that ends at the caret. */
export function typedWord(before: string): string {
  // Marks, apostrophes and hyphens belong to the word: "the old pi" gives "pi", "we don’t" gives
  // "don’t". After a blank it is empty.
  return /[\p{L}\p{N}\p{M}'’-]+$/u.exec(before)?.[0] ?? '';
}

/** A model tends to write the word again that somebody has begun. */
export function afterTypedWord(text: string, before: string): string {
  const typed = typedWord(before).toLowerCase();
  const words = text.trimStart();
  // Case is ignored: after "Fer", the answer "ferry leaves" becomes "ry leaves". Text that doesn't
  // repeat the word is returned as it was, with its leading blank.
  return typed && words.toLowerCase().startsWith(typed) ? words.slice(typed.length) : text;
}

/** What follows a heading is a line of its own. */
export function underHeading(suggestion: string, before: string): string {
  if (!suggestion || suggestion.startsWith('\n') || !HEADING.test(lineOf(before))) return suggestion;
  return `\n${suggestion.trimStart()}`;
}

export interface JobFlags {
  /** It took too long, or was too long. */
  cut: boolean;
  failed: boolean;
  raw: string;
}

/**
 * Decides the one final event from the reading and from how the job ended. Text that was written
 * before a failure is still offered.
 */
export function finalOf(
  reading: SuggestionRead,
  facts: SuggestionFacts,
  { cut, failed, raw }: JobFlags,
): FinalEvent {
  const { mode, before, after, box } = facts.input;
  // A cut answer is first reduced to what can stand as whole.
  const read = cut && !reading.done ? wholeOfCut(reading) : reading;
  const { form, text, done } = read;
  // A rewrite replaces a line, so it counts only when it is complete, and never in a box. An
  // unfinished one falls through and ends as empty.
  if (form === 'rewrite' && done) {
    const line = box ? '' : rewriteOf(text, before, after);
    return line ? { done: true, suggestion: line, mode, rewrite: true } : nothingBecause('empty', mode);
  }
  if (failed && !raw) return nothingBecause('error', mode);
  if (!form || form === 'lookup' || form === 'none' || form === 'rewrite') return nothingBecause('empty', mode);
  const suggestion = finishSuggestion(text, read, facts);
  return suggestion ? { done: true, suggestion, mode } : nothingBecause('empty', mode);
}
