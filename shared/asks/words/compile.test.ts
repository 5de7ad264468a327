/*
 * Checks the path from written phrases to hits: a small lexicon or a shipped one gives phrases,
 * `lexRun` or a reader looks for them in folded text, and the hits are compared with what a person
 * would mark. The same phrases also go through their gates, which may refuse a text only when the
 * full pattern finds nothing in it. Patterns and gates are kept for the whole run under lexicon id
 * and field, so the small lexicons need fresh ids, while the shipped ones are compiled once and
 * shared by the tests.
 */
import { expect, test } from 'vitest';
import { foldText } from '#shared/text/fold.ts';
import { compile, lexRun } from './compile.ts';
import { gateOf, passes } from './gates.ts';
import {
  lexFields,
  lexFind,
  lexHonorificNames,
  lexKinds,
  lexMonths,
  lexQuarters,
  lexRel,
} from './lex-readers.ts';
import { lexiconOf, phrasesOf, type WrittenLanguage } from './lexicon.ts';
import { EN, LEXICONS, VI } from './lexicons.ts';

/**
 * The kept patterns are looked up by id and field, not by phrases. Several cases below use the
 * field "frame", and with one id between them they would all get the pattern of the first.
 */
let made = 0;

/** A lexicon of its own for each case, for what is compiled is kept by its id. */
const lexicon = (written: Partial<WrittenLanguage>) =>
  lexiconOf({ id: `test-${++made}`, boundary: 'word', scripts: 'Latin', kinds: {}, ...written });

/**
 * The place of a numeral in its list is its value, so "three" is worth 3. The stop words may drop
 * out only between the words of a kind: "deed of sale" finds "deed sale" as "kind.doc" but not as
 * "frame". The plural ending, too, is taken only by kinds, which is why "photos" is a hit for
 * "kind.photo" and not for "frame".
 */
const word = { plural: { endings: 's' }, numerals: 'one;two;three', stop: 'of|the' };
const suffix = { boundary: 'suffix', endings: 'lar|da' } as const;

// The language, the field, its phrases, a text, and what is found in it.
test.each<[Partial<WrittenLanguage>, string, string, string, string[]]>([
  [word, 'kind.photo', 'photo', 'photos photon', ['photos']],
  [word, 'frame', 'photo', 'photos photo', ['photo']],
  [
    word,
    'rel.ago',
    '[week|day] {N} back',
    'week 12 back, day two back, week 2024 back',
    ['week 12 back', 'day two back'],
  ],
  [
    word,
    'kind.doc',
    'deed of sale',
    'deed sale, deeds of  sales, deed for sale',
    ['deed sale', 'deeds of  sales'],
  ],
  [word, 'frame', 'deed of sale', 'deed sale', []],
  [word, 'filler', 'thank|thank you', 'Thank-you, thank', ['thank-you', 'thank']],
  [word, 'frame', "e-mail|what's", 'email e mail whats what’s', ['email', 'e mail', 'whats', 'what’s']],
  [word, 'monthNumber', 'T{N}|T {N}', 'T3 tone t two', ['t3', 't two']],
  [suffix, 'kind.photo', 'foto', 'fotolarda fotoda fotograf', ['fotolarda', 'fotoda']],
  [suffix, 'kind.photo', 'foto$', 'fotolar foto', ['foto']],
  [{ boundary: 'suffix', maxSuffix: 2 }, 'frame', 'foto', 'fotoxy fotoxyz', ['fotoxy']],
  [{ compounds: true }, 'kind.doc', 'rechnung|pdf', 'stromrechnung mypdf', ['rechnung']],
  [{ prefixes: 'ال' }, 'kind.photo', 'صور', 'الصور', ['الصور']],
  [{ boundary: 'none' }, 'kind.doc', '請求 書', '先月の請求書を', ['請求書']],
  [{ boundary: 'suffix', endings: '을' }, 'kind.photo', '사진', '가족사진을 사진관', ['사진을']],
  [{}, 'frame', 'a.b', 'acb a.b', ['a.b']],
])('%j %s "%s" in "%s"', (written, field, phrases, text, found) => {
  // `lexRun` doesn't fold its text, and its offsets count in the text it was given. The hits must
  // therefore be cut from the folded text, which is why "Thank-you" is expected as "thank-you".
  const folded = foldText(text);
  // With `compounds`, a kind of one word and at least four characters may begin inside a longer
  // word: "rechnung" is found in "stromrechnung", and the hit covers only that tail. "pdf" has
  // three characters and keeps its left bound, so "mypdf" gives nothing.
  const hits = lexRun(lexicon(written), field, phrasesOf(phrases), folded);
  // The whole list is compared, in text order, so a hit too many fails as surely as one that is
  // missing: "week 2024 back" must stay out, as a number slot takes one or two digits and no part
  // of a longer number.
  expect(hits.map(({ start, end }) => folded.slice(start, end))).toEqual(found);
});

test('a hit says which phrase it is, and the value of its number', () => {
  // "three" gets its value from its place among the numerals and "٤" from its digit. The last
  // "weeks" has no number before it, so only the phrase without a slot can match there, and its
  // hit carries no `n`.
  const hits = lexRun(lexicon(word), 'rel.ago', ['{N} weeks', 'weeks'], 'three weeks, ٤ weeks, weeks');
  expect(hits.map(({ key, n }) => [key, n])).toEqual([
    ['{N} weeks', 3],
    ['{N} weeks', 4],
    ['weeks', undefined],
  ]);
});

test('a gate never hides a phrase that is there, and words that may be left out open none', () => {
  // Each ask is tried against all the lexicons, not just that of its own language, so the gates
  // meet many texts that hold none of their phrases as well as some that do.
  const asks = [
    'send me the newest pics of the signed lease from q3, thanks a lot',
    'gửi giúp mình ảnh chụp màn hình và hợp đồng đã ký tháng 3 năm ngoái với ạ',
    'what did we pay for rent in the second quarter',
  ].map(foldText);
  for (const language of Object.values(LEXICONS)) {
    for (const [field, phrases] of lexFields(language)) {
      for (const ask of asks) {
        // No gate means that the field has to be searched in any text, so there is nothing to
        // check for it.
        const gate = gateOf(language, field, phrases);
        // Only a refusal is tested. A gate may let a text through in which the pattern then finds
        // nothing; that costs a search but loses no hit.
        if (gate && !passes(gate, ask)) expect(lexRun(language, field, phrases, ask)).toEqual([]);
      }
    }
  }
  // "of the" is made of stop words alone and leaves no clause to look for. One such phrase takes
  // the gate from the whole field, even though "deed" would have had a clause of its own.
  expect(gateOf(lexicon(word), 'frame', ['of the', 'deed'])).toBeUndefined();
});

test('every field of every language compiles', () => {
  for (const language of Object.values(LEXICONS)) {
    for (const [field, phrases] of lexFields(language)) {
      // `compile` gives undefined both for a field without phrases and for a pattern that the
      // regex engine refuses, so empty fields are skipped first. The id and field stand in the
      // array to show in a failure which entry is broken.
      if (phrases.length > 0)
        expect([language.id, field, compile(language, field, phrases)]).not.toContain(undefined);
    }
  }
});

test('kinds, months, quarters and names are read from an ask', () => {
  const ask = foldText(
    'Screenshots and vids from Mr. Okafor, no photo ID, March or month 3, second quarter, last yr',
  );
  // The "photo" of "photo ID" must not come out as a kind of file.
  expect(lexKinds(EN, ask).map(({ slot }) => slot)).toEqual(['screenshot', 'video']);
  // One 3 comes from the name "March" and the other from the number in "month 3"; both are kept,
  // although they mean the same month.
  expect(lexMonths(EN, ask).map(({ m }) => m)).toEqual([3, 3]);
  expect(lexQuarters(EN, ask).map(({ q }) => q)).toEqual([2]);
  // The name comes back folded and without its title.
  expect(lexHonorificNames(EN, ask)).toEqual(['okafor']);
  expect(lexRel(EN, 'lastYear', ask)).toHaveLength(1);
  const vietnamese = foldText('clip của chị Hạnh hồi tháng tư, quý 2');
  expect(lexKinds(VI, vietnamese).map(({ slot }) => slot)).toEqual(['video']);
  // The text names one month, but the lexicon has "tháng tư" twice: as the fourth of its months,
  // and as "tháng {N}" with "tư" among the fourth numerals. Whoever counts these hits must expect
  // such doubles.
  expect(lexMonths(VI, vietnamese).map(({ m }) => m)).toEqual([4, 4]);
  // Only the presence of the name is asked for, so further names read from the text don't fail the
  // test. Folding takes the accent from "Hạnh".
  expect(lexHonorificNames(VI, vietnamese)).toContain('hanh');
});

test('a text is read anew for each field that asks', () => {
  expect(lexFind(EN, 'latest', EN.latest, 'newest lease')).toHaveLength(1);
  expect(lexFind(EN, 'latest', EN.latest, 'oldest lease')).toHaveLength(0);
  // Repeats the first call after another text has gone through the same kept pattern. That pattern
  // has the global flag, and a regex with it can carry a position from one search to the next, so
  // a leftover would show here as a lost hit.
  expect(lexFind(EN, 'latest', EN.latest, 'newest lease')).toHaveLength(1);
});
