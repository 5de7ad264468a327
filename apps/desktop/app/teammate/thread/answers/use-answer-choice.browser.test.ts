/*
 * Runs two hooks in a real browser: one holds the owner's choice among the answers, the other
 * animates a value when it is chosen. The first test is one long story in which each step builds
 * on the state that the steps before have left, so their order matters. The second counts the
 * calls of `animate` on a real element.
 */
import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import type { OfferAnswer } from '#shared/teammate/records/offers.ts';
import { type OwnerAnswerView, ownerAnswerView } from './owner-answer-view.ts';
import { useAnswerChoice } from './use-answer-choice.ts';
import { useLifted } from './use-lifted.ts';

const answer = (aref: string): OfferAnswer => ({
  aref,
  fieldId: 'us.ein',
  value: '12-3456789',
  ref: `file-${aref}`,
  sourceName: 'W-9.pdf',
  context: 'EIN 12-3456789',
  span: [4, 14],
  agreeing: 1,
});
const viewOf = (...arefs: string[]) =>
  ownerAnswerView({
    v: 1,
    askId: 'ask',
    targetId: 'target',
    candidates: [],
    fieldAsk: { field: 'us.ein' },
    answers: arefs.map(answer),
  });

test('what was changed in a value belongs to it alone; a hidden name stays hidden', async () => {
  const { result, rerender, act } = await renderHook((view: OwnerAnswerView | null = viewOf('a')) =>
    useAnswerChoice(view),
  );
  // A lone answer is chosen in advance, so there is a choice before anybody selects.
  expect(result.current.choice).toEqual({ ref: 'file-a', answer: { aref: 'a' } });
  await act(() => result.current.setEdited({ value: '98-7654321', valid: true }));
  await act(() => result.current.setHideName(true));
  expect(result.current.choice?.answer).toEqual({ aref: 'a', edited: '98-7654321', hideName: true });

  await rerender(viewOf('b', 'c'));
  // With two answers nothing is chosen in advance, and the choice from the earlier view doesn't
  // carry over.
  expect(result.current.choice).toBeNull();
  await act(() => result.current.select('b'));
  await act(() => result.current.setEdited({ value: '98-7654321', valid: true }));
  await act(() => result.current.select('c'));
  // The edit was made on 'b' and stays behind, while the name hidden under the first view is still
  // hidden.
  expect(result.current.choice).toEqual({ ref: 'file-c', answer: { aref: 'c', hideName: true } });
  await act(() => result.current.setMode('file'));
  expect(result.current.choice).toBeNull();
});

test('a value rises out of its line once each time that it is chosen', async () => {
  const [value, mark, pill] = ['98', '12', 'from a file'].map((text) => {
    const current = document.body.appendChild(document.createElement('span'));
    current.textContent = text;
    return { current };
  });
  // The spy only counts: the real animation still runs.
  const animate = vi.spyOn(value!.current, 'animate');
  const { rerender } = await renderHook((active: boolean = true) => useLifted(value!, mark!, pill!, active));
  // Rendering again while still active must not play it a second time; only the change from false
  // to true does.
  await rerender(true);
  expect(animate).toHaveBeenCalledTimes(1);
  await rerender(false);
  await rerender(true);
  expect(animate).toHaveBeenCalledTimes(2);
});
