/*
 * Holds the browser's writer of choices against the reader that a computer uses: what one writes,
 * the other must read back with the same binding. It also pins down the padded length of an `own`
 * choice and the refusal of a list that doesn't fit.
 */
import { expect, test } from 'vitest';
import { parseChoice } from '#shared/teammate/sealed/choice.ts';
import { CHOICE_V2_OWN_PLAIN_BYTES } from '#shared/teammate/sealed/padding.ts';
import { choiceV2Plaintext } from './web-choice.ts';

const BINDING = { askId: 'ask', targetId: 'target' };
const CHOICE = { rev: 2, refs: [{ ref: 'r1', sha256: '' }], mode: 'item' } as const;

test('a computer reads what a browser has chosen', () => {
  const choice = { ...CHOICE, refs: [...CHOICE.refs] };
  expect(parseChoice(choiceV2Plaintext({ ...choice, whole: true }, BINDING, 'tab'), BINDING)).toEqual({
    v: 2,
    ...choice,
    rulesGen: 0,
    whole: true,
    ...BINDING,
    from: 'tab',
  });
  expect(choiceV2Plaintext({ ...choice, own: true }, BINDING, 'tab')).toHaveLength(CHOICE_V2_OWN_PLAIN_BYTES);
  // The refs alone come to 25,090 characters: 400 times 60, and 1,090 digits of the indexes.
  const refs = Array.from({ length: 400 }, (_, index) => ({ ref: `${'r'.repeat(60)}${index}`, sha256: '' }));
  expect(() => choiceV2Plaintext({ ...choice, refs }, BINDING, 'tab')).toThrow(
    'teammate-choice: too many rows to pad',
  );
});
