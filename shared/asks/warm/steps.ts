// What the first ask would otherwise wait for, as steps for idle time: vocabularies, patterns, and a few asks read.

import { foldText } from '#shared/text/fold.ts';
import { _checksRegexes, documentPeriods } from '../documents/periods.ts';
import { _familyWarmSteps } from '../families/match-families.ts';
import { _fieldParseRegexes, parseFieldAsk } from '../fields/parse-field-ask.ts';
import { notKindSpans } from '../request/generic-words.ts';
import { kindsOfAsk } from '../request/kinds-of-ask.ts';
import { wantsLatest } from '../request/newest.ts';
import { _parseRegexes, parseRequest } from '../request/parse-request.ts';
import { _parseV2Regexes, parseRequestV2 } from '../request/parse-request-v2.ts';
import { periodMentions } from '../request/periods.ts';
import { hanKanaCuts } from '../results/cuts.ts';
import { canonical } from '../time/canonical.ts';
import { normalizeAsk } from '../time/normalize.ts';
import { readWhen } from '../time/read-when.ts';
import { askTokens } from '../time/tokens.ts';
import { localeVocab } from '../time/vocabulary.ts';
import { askLocales } from '../words/ask-locales.ts';
import { gateOf } from '../words/gates.ts';
import { kindStems } from '../words/kind-evidence.ts';
import { lexFields } from '../words/lex-readers.ts';
import type { Lexicon } from '../words/lexicon.ts';
import { EN, LEXICONS, LOCALES, lexes, VI } from '../words/lexicons.ts';
import { askedWords, englishWord, rawVocab, spelledVocab, strongVocab } from '../words/vocabulary.ts';
import { lexGateSteps, lexWarmSteps, type WarmStep } from '../words/warm-steps.ts';
import { FIXED_DATE, FIXTURES, NAME_FIXTURES, SCRIPT_FIXTURES } from './fixtures.ts';
import { runSliced, type WarmOptions, type WarmReport } from './run-sliced.ts';

/**
 * One text to begin with and the first that has a character above U+00FF: "é" isn't enough, "đ"
 * is. The fixtures must hold such a text, as the "!" checks nothing when the code runs.
 */
const SUBJECTS = [FIXTURES[0]!, FIXTURES.find((text) => /[^\0-\xff]/.test(text))!];

/**
 * Yields the general warm-up lazily, from small parts to whole readings. What happens here between
 * two yields runs while runSliced fetches the next step: it counts towards that slice, and an
 * error in it ends the run, whereas an error inside a step's `run` costs only that step.
 */
export function* warmSteps(): Generator<WarmStep> {
  yield { run: localeVocab, label: 'time-words', alone: true };
  // The copy puts `alone` last, so it wins over what the step itself says and leaves the original
  // untouched.
  for (const step of _familyWarmSteps()) yield { ...step, alone: true };
  for (const patterns of [_parseRegexes, _parseV2Regexes, _fieldParseRegexes, _checksRegexes]) {
    // Four steps for each pattern: two texts, two runs each.
    for (const re of patterns()) yield* regexSteps(re);
  }
  // The first ask of all would make these at once.
  yield* vocabularySteps();
  // Only these two belong to the general warm-up; langSteps does the rest when asked.
  for (const known of [EN, VI]) {
    for (const [field, phrases] of lexFields(known)) {
      yield { run: () => gateOf(known, field, phrases), label: `gate:${known.id}:${field}` };
    }
  }
  yield* lexWarmSteps([EN, VI]);
  for (const text of SUBJECTS) yield* partSteps(text);
  for (const text of [...FIXTURES, ...SCRIPT_FIXTURES]) {
    yield {
      run: () => {
        askLocales(text);
        foldText(text);
      },
      label: `askLocales:${text}`,
    };
  }
  for (const text of FIXTURES) yield* readerSteps(text);
  for (const name of NAME_FIXTURES) {
    yield { run: () => documentPeriods({ name }), label: `documentPeriods:${name}` };
    yield {
      // Separators in a name become spaces, so "invoice_2024-03.pdf" is read as "invoice 2024 03
      // pdf". The fixed date makes the work the same on any day.
      run: () => parseRequestV2(name.replace(/[_\-–—.+]+/g, ' '), { now: FIXED_DATE }),
      label: `name:${name}`,
    };
  }
}

/** The steps for some languages, by the ids of their lexicons, and for those that are often mixed with them. */
export function* langSteps(ids: readonly string[]): Generator<WarmStep> {
  yield* lexGateSteps(Object.values(LEXICONS));
  yield { run: warmSegmenter, label: 'icu:segmenter', alone: true };
  // All these texts are read in one go, not as steps, because the choice of languages below needs
  // every answer.
  const read = SCRIPT_FIXTURES.map((text) => ({ text, locales: askLocales(text) }));
  const wanted = new Set(ids);
  // `wanted` grows during this single pass: a language added by one text can draw in those of a
  // later text, but not of an earlier one.
  for (const { locales } of read) {
    if (locales.some((locale) => wanted.has(locale))) {
      for (const locale of locales) if (lexicon(locale)) wanted.add(locale);
    }
  }
  yield* lexWarmSteps(lexes([...wanted]));
  for (const { text, locales } of read) {
    // An empty list would pass `every`, hence the check of its length.
    if (locales.length > 0 && locales.every((locale) => wanted.has(locale))) yield* readerSteps(text);
  }
}

/** The runs that were begun, by the ids of their lexicons. */
const langRuns = new Map<string, Promise<WarmReport>>();

/** Makes some languages ready, once for each set of them. */
export function warmLanguages({
  locales = [],
  ...options
}: WarmOptions & { locales?: readonly string[] }): Promise<WarmReport> {
  // Tags are reduced to ids first, so "it-CH" with "it" shares the run of "it" alone, and the
  // order of the tags doesn't matter.
  const ids = lexIds(locales);
  const key = ids.join();
  let run = langRuns.get(key);
  if (!run) {
    // Only the options of the call that begins the run count; those of a caller who joins it are
    // ignored.
    run = runSliced(
      () => langSteps(ids),
      options,
      (report, aborted) => {
        // Forgets a run that was broken off, so that the next call begins anew. This relies on
        // `schedule` calling back later, after the run has been stored below.
        if (aborted) langRuns.delete(key);
        return report;
      },
    );
    // Stored while still running, so that calls in the meantime join it.
    langRuns.set(key, run);
  }
  return run;
}

/** The ids of the lexicons for some language tags ("pt-BR", "zh-Hant"), in the order of the lexicons. */
export function lexIds(locales: readonly string[]): string[] {
  const wanted = new Set(
    locales.map((locale) => {
      const tag = locale.toLowerCase();
      // The whole tag is tried before it is cut, or "zh-tw" would end up as "zh".
      if (lexicon(tag)) return tag;
      if (/^zh-(?:hk|mo)/.test(tag)) return 'yue';
      return /^zh-hant/.test(tag) ? 'zh-tw' : tag.split('-')[0]!;
    }),
  );
  // Drops ids without a lexicon and puts the others into one fixed order, which the key in
  // warmLanguages needs.
  return LOCALES.filter((id) => wanted.has(id));
}

export function lexicon(id: string): Lexicon | undefined {
  return LEXICONS[id];
}

/** A pattern is compiled anew for text with wide characters, and once more, for speed, when it runs again. */
export function* regexSteps(re: RegExp): Generator<WarmStep> {
  const label = `re:${re.source.slice(0, 40)}`;
  for (const subject of SUBJECTS) {
    // A global or sticky pattern starts at its `lastIndex`. It is reset before, to read the text
    // from its start, and after, because the readers use the same pattern object.
    const run = (): void => {
      re.lastIndex = 0;
      re.test(subject);
      re.lastIndex = 0;
    };
    yield { run, label };
    yield { run, label };
  }
}

/** The parts of a reading, one by one. */
function* partSteps(text: string): Generator<WarmStep> {
  yield { run: () => notKindSpans(text), label: 'part:notKinds' };
  yield { run: () => normalizeAsk(text), label: 'part:normalize' };
  yield { run: () => canonical(askTokens(text)), label: 'part:canonical' };
  yield { run: () => readWhen(askTokens(text), { now: FIXED_DATE.getTime() }), label: 'part:when' };
  yield { run: () => kindsOfAsk(text), label: 'part:kinds' };
  yield { run: () => wantsLatest(text, []), label: 'part:newest' };
  yield { run: () => periodMentions(text, ['en', 'vi']), label: 'part:periods' };
}

/** What each language is known by. */
function* vocabularySteps(): Generator<WarmStep> {
  yield { run: () => englishWord('lease'), label: 'words:english' };
  for (const known of Object.values(LEXICONS)) {
    // The functions are called for what they leave ready; their results are dropped.
    for (const make of [rawVocab, spelledVocab, strongVocab, askedWords, kindStems]) {
      yield { run: () => make(known), label: `words:${known.id}:${make.name}` };
    }
  }
}

function* readerSteps(text: string): Generator<WarmStep> {
  yield { run: () => parseRequest(text, FIXED_DATE), label: `parseRequest:${text}` };
  yield { run: () => parseFieldAsk(text), label: `parseFieldAsk:${text}` };
  yield { run: () => parseRequestV2(text, { now: FIXED_DATE }), label: `parseRequestV2:${text}` };
}

/**
 * The sentence mixes Han characters and kana without spaces.
 */
export function warmSegmenter(): void {
  hanKanaCuts('先月の請求書を送って');
}
