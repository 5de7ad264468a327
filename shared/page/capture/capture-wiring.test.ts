/*
 * Pins down how a page's forms become sources and how the page is connected to them. One small
 * page runs through the whole path: its forms are read into aliases and field names, then keys are
 * put in, and the result is put in again to show that nothing more changes. Aliases have a table
 * of their own, since the script in the page has to arrive at the same ones. Besides these, one
 * test holds the rubric schema to a lower bound, and one keeps the reading of broken markup from
 * growing with the square of its length.
 */
import { describe, expect, it } from 'vitest';
import { workedMs } from '../../../scripts/worked-ms.ts';
import { rubricCriterionSchema } from './assessment-entry.ts';
import { BESPOKE_CAPTURE_WIRED_MARKER } from './capture-bridge.ts';
import {
  aliasFromRaw,
  bespokeCaptureSourcesFromHtml,
  bespokeNeedsCaptureWiring,
  wireBespokeCapture,
} from './capture-wiring.ts';

// Each row takes another way through aliasFromRaw. "2024 survey" is split into two words and
// joined as 2024Survey, and gets a d because an identifier can't begin with a digit. "!!!" leaves
// no word, so it becomes capture. "2024" has no letter of any script and gets no number, but
// "Опрос" has letters and none of them Latin: its folded alias capture is followed by gngdqa, a
// sum over its letters in base 36. "Опрос 2" folds to d2 and gets its sum in the same way. Fifty
// letters are cut to 40.
it.each([
  ['Customer sign-up form', 'customerSignUpForm'],
  [' signUp_2 ', 'signUp_2'],
  ['2024 survey', 'd2024Survey'],
  ['!!!', 'capture'],
  ['2024', 'd2024'],
  ['Опрос', 'capturegngdqa'],
  ['Опрос 2', 'd2k5y6tw'],
  ['a'.repeat(50), 'a'.repeat(40)],
])('%s is called %s', (raw, alias) => {
  // Only the function on this side is run here. The page's script has its own copy of these steps
  // in aliasOf, so a changed expectation must be carried over to it, or a form will look for its
  // source under an alias that nobody registered.
  expect(aliasFromRaw(raw)).toBe(alias);
});

// The page holds the awkward cases together. "Sign up" and "signUp" fold to the same alias, an
// empty data-lx-quiz stands beside a filled data-lx-form, data-lx-forms only resembles the right
// attribute, and a script has a closing body tag in a string.
describe('the forms of a page', () => {
  const page = `<html><body>
    <form data-lx-form="Sign up"><input name="e-mail"><select name='two  words'></select><input name="e-mail"><input name="__"></form>
    <form data-lx-quiz="" data-lx-form="x"><input name="a"></form>
    <form data-lx-form='signUp'></form><form data-lx-forms="y"></form>
    <script>const end = "</body>";</script></body></html>`;

  // The second signUp is dropped, so the fields of the first one stay. Its two e-mail controls
  // become one e_mail, the double space in the other name becomes a single underscore, and "__" is
  // left out because nothing remains once outer underscores are stripped. An attribute for a quiz
  // wins over one for a form even when empty, and its alias is then the word quiz. Its input isn't
  // listed, as a quiz has no fields here.
  it('are its sources, each name once', () => {
    expect(bespokeCaptureSourcesFromHtml(page)).toEqual([
      { alias: 'signUp', kind: 'form', fields: ['e_mail', 'two_words'] },
      { alias: 'quiz', kind: 'quiz', fields: [] },
    ]);
    // Anything but a string gives an empty list instead of an exception.
    expect(bespokeCaptureSourcesFromHtml(null)).toEqual([]);
  });

  // Of the three pairs only signUp may get through. The alias with a quote and a bracket is no
  // plain identifier and could break out of the boot script, and "No Key" has capitals and a space
  // and is shorter than ten characters.
  it('are connected once, with plain names and keys only', () => {
    // Fourteen characters, within the 10 to 64 lower-case letters, digits, underscores and hyphens
    // that a key may have.
    const key = 'key_0123456789';
    const keys = { signUp: key, 'x"]': key, other: 'No Key' };
    expect(bespokeNeedsCaptureWiring(page)).toBe(true);
    const wired = wireBespokeCapture(page, keys);
    expect(wired).toContain(
      `LXReactiveRuntime.boot({data:{signUp:{}},lxDataSources:{signUp:{writeKey:"${key}"}}});</script>\n${BESPOKE_CAPTURE_WIRED_MARKER}`,
    );
    // At the real end of the body, not at the one that a script speaks of.
    expect(wired.endsWith('</script>\n</body></html>')).toBe(true);
    // The marker alone decides this: the attributes of the forms are still in the page.
    expect(bespokeNeedsCaptureWiring(wired)).toBe(false);
    // Connecting a page again gives back the same text, so a page that is saved repeatedly doesn't
    // gather boot scripts.
    expect(wireBespokeCapture(wired, keys)).toBe(wired);
    // When no pair is left, the page stays without the marker too, so that it can still be
    // connected once there is a usable key.
    expect(wireBespokeCapture(page, { other: 'No Key' })).toBe(page);
    // The result is a string whatever comes in, so that a caller can store or send it without a
    // check.
    expect(wireBespokeCapture(undefined, keys)).toBe('');
  });
});

// One level is the least that is accepted, and an empty list must be refused.
it('wants at least one level to score by', () => {
  const criterion = { name: 'clarity', criterion: 'Clear', scoreLevels: [{ score: 1, description: 'yes' }] };
  // This criterion has to pass first: it shows that the other fields are in order, so the refusal
  // below can come only from the emptied list.
  expect(rubricCriterionSchema.safeParse(criterion).success).toBe(true);
  expect(rubricCriterionSchema.safeParse({ ...criterion, scoreLevels: [] }).success).toBe(false);
});

// Six pages are read, three pieces with and without a closing form tag. If every one of 100,000
// unclosed "<form " were followed to the end of a text of 600,000 characters, that would be some
// 30 billion steps. Without a closing tag the text is cut to nothing before the search. With one,
// the first form takes in all the rest, and fieldsIn cuts what it reads after the last ">", so
// that "<input " repeated without an end leaves it nothing to search.
it('is through at once with a page of tags that never end', () => {
  const start = workedMs();
  for (const piece of ['<form ', '<form>', '<input '])
    for (const end of ['', '</form>'])
      bespokeCaptureSourcesFromHtml(`<form data-lx-form="a">${piece.repeat(100_000)}${end}`);
  // The limit is for all six pages together. It is wide enough for a slow machine, yet far below
  // what a quadratic search would need.
  expect(workedMs() - start).toBeLessThan(5000);
});
