/*
 * Checks the functions that write tasks for a model and read its replies, without an engine. The
 * replies are made by hand with the slips that a model can make, such as words or a code fence
 * around the JSON, repeats, and numbers that point nowhere. Where reading depends on what was
 * sent, the input is cleaned first and the result handed to the reader, as the routes do.
 */
import { expect, test } from 'vitest';
import { cleanLine, parseReplies, RepliesStreamFilter } from '../chat/replies.ts';
import { applyQuizCheck, readQuiz } from '../tasks/quiz-check.ts';
import { readDefinition } from './define.ts';
import { cleanShapes, nextInput, readLinks, readNext } from './diagram.ts';
import { proofInput, readIssues } from './proofread.ts';
import { readTranslations, translateInput } from './translate.ts';

test('issues are read only where their words stand', () => {
  const { text, kept } = proofInput([
    { key: 'a', text: ' Teh  boat ' },
    { text: 'no key' },
    { key: 'b', text: 'It leave.' },
  ]);
  expect(text).toBe('[1] Teh boat\n[2] It leave.');
  const issue = { p: 1, original: 'Teh', suggestion: 'The' };
  // The first repeats the `issue` put before it, "Tha" isn't in the paragraph, and 0 points to
  // none. Only the last adds something, though it says `paragraph` for `p` and writes its kind
  // with a capital.
  const more = [
    issue,
    { ...issue, original: 'Tha' },
    { ...issue, p: 0 },
    { paragraph: 2, original: 'It leave', suggestion: 'It leaves', kind: 'Grammar' },
  ];
  expect(readIssues(`Here: ${JSON.stringify({ issues: [issue, ...more] })}`, kept)).toEqual([
    { key: 'a', original: 'Teh', suggestion: 'The', reason: '', kind: 'spelling' },
    { key: 'b', original: 'It leave', suggestion: 'It leaves', reason: '', kind: 'grammar' },
  ]);
  // One character over the limit is enough to leave the paragraph out whole.
  expect(proofInput([{ key: 'a', text: 'x'.repeat(12_001) }]).kept).toEqual([]);
  expect(readIssues('none', kept)).toEqual([]);
});

test('translations come back in their pieces', () => {
  const { text, kept } = translateInput([
    { key: 'a', html: '<b>One</b>' },
    { key: 'b', html: ' ' },
    { key: 'c', html: 'Two' },
  ]);
  expect(JSON.parse(text)).toEqual([
    { i: 1, html: '<b>One</b>' },
    { i: 2, html: 'Two' },
  ]);
  // There is no third piece, and 300 characters are too many for `<b>One</b>`: 4 × 10 + 200 allows
  // 240. So only the second piece comes back.
  const reply = JSON.stringify([
    { i: 2, html: 'Zwei' },
    { i: 3, html: 'x' },
    { i: 1, html: 'x'.repeat(300) },
  ]);
  expect(readTranslations(reply, kept)).toEqual([{ key: 'c', html: 'Zwei' }]);
  // A first piece that is too long is cut, where proofreading would leave it out.
  expect(translateInput([{ key: 'a', html: 'x'.repeat(13_000) }]).kept[0]!.html).toHaveLength(12_000);
  expect(
    readDefinition('{"entries":[{"meaning":""},{"meaning":"a boat"}],"synonyms":["ship",""]}', 'ferry'),
  ).toEqual({
    word: 'ferry',
    entries: [{ partOfSpeech: '', meaning: 'a boat', example: '' }],
    synonyms: ['ship'],
  });
});

test('shapes are linked by the ids that were sent', () => {
  // The second "a" and the shape without an id go, which leaves two.
  const shapes = cleanShapes([
    { id: 'a', label: 'Start', shape: 'ellipse', x: 1 },
    { id: 'a' },
    { id: 'b' },
    {},
  ]);
  const links = [
    { from: 'a', to: 'b' },
    { from: 'a', to: 'b' },
    { from: 'b', to: 'a' },
    { from: 'a', to: 'a' },
    { from: 'a', to: 'z' },
  ];
  // Of the five, the repeat, the link from a shape to itself and the one to the unknown "z" are
  // dropped.
  expect(readLinks(`\`\`\`json\n${JSON.stringify({ links })}\n\`\`\``, shapes)).toEqual([links[0], links[2]]);
  expect(readLinks('{}', shapes)).toBeNull();
  expect(nextInput(shapes, [links[4]!, links[0]!], 'a', '')).toContain(
    '(none)\n</page_text>\n<shapes>\n- a | ellipse | "Start" | x=1 y=0 w=0 h=0\n',
  );
  expect(readNext('{"label":"Pay","shape":"cloud"}')).toEqual({ label: 'Pay', shape: 'round-rectangle' });
  expect(readNext('{"label":"Pay","none":true}')).toBeNull();
});

test('the replies never show in the answer, however it arrives', () => {
  // `<b>` and the last `<rep` begin like the tag but are plain text and have to be shown. Whether
  // `<rep` goes on is known only at the end, so the tail is part of what is compared.
  const answer =
    'Done <b> it.<REPLIES kind="x">\n1. Yes, please\n- **Not now**\n“yes, please”\nsee http://x\n</replies> Bye <rep';
  // The small sizes split the tags at different places; 500 is longer than the answer, which then
  // arrives in one push.
  for (const size of [1, 3, 7, 500]) {
    const filter = new RepliesStreamFilter();
    let shown = '';
    for (let at = 0; at < answer.length; at += size) shown += filter.push(answer.slice(at, at + size));
    const { tail, block } = filter.finish();
    expect(shown + tail).toBe('Done <b> it. Bye <rep');
    // List marks and bold are taken off. The quoted "yes, please" counts as a repeat despite its
    // small letter, and the line with a link is no reply.
    expect(parseReplies(block)).toEqual(['Yes, please', 'Not now']);
  }
  const open = new RepliesStreamFilter();
  // A block that is never closed stays hidden too, and is still handed over at the end.
  expect(open.push('a<replies>Yes')).toBe('a');
  expect(open.finish()).toEqual({ tail: '', block: 'Yes' });
  expect([cleanLine('…'), cleanLine('one two three four five six seven eight nine ten eleven')]).toEqual([
    '',
    '',
  ]);
});

test('questions with two right answers go, if enough are left', () => {
  const quiz = (count: number) =>
    readQuiz(
      `Quiz: ${JSON.stringify({ questions: Array.from({ length: count }, () => ({ prompt: 'p', choices: [1, 2], answer: 'a' })) })}.`,
    )!;
  // Marks both choices of each question named as right, which makes it a question to drop.
  const verdict = (...numbers: number[]) => JSON.stringify(numbers.map((q) => ({ q, right: [true, true] })));
  // From 8, two may go and leave 6, but three would leave 5, so none go. From 4, one may go and
  // leave 3; from 3, none.
  expect(
    [
      applyQuizCheck(quiz(8), verdict(1, 2)),
      applyQuizCheck(quiz(8), verdict(1, 2, 3)),
      applyQuizCheck(quiz(4), verdict(4)),
      applyQuizCheck(quiz(3), verdict(1)),
    ].map(({ dropped }) => dropped),
  ).toEqual([2, 0, 1, 0]);
  // The string "true" doesn't count as true.
  expect(applyQuizCheck(quiz(4), '[{"q":1,"right":["true","true"]}]').dropped).toBe(0);
  expect(readQuiz('{"questions":[{"prompt":"p","choices":[],"answer":1}]}')).toBeNull();
});
