// Where "Try it" leads, and which answers it finds.
import { expect, test } from 'vitest';
import { pickAnswersTarget } from './answers-target.ts';
import { FOLLOW_UP_LASTS_MS, type FollowUpFacts, followUpFor, followUpHintDue } from './follow-up.ts';
import { planTryIt, type TryItContext, type TryItKind } from './try-it.ts';

/**
 * Checks the decisions behind "Try it" as plain functions, without a browser: which plan a kind
 * and its context give, which dataset is picked for analysis, and when a follow-up hint is shown,
 * kept or dropped. ANSWERS is a usable target that the table of plans varies one field at a time,
 * to reach the fallback.
 */
const ANSWERS = { pageId: 'p', datasetId: 'd', filePath: null, name: null, realCount: 3 };

// Each row holds a kind, what is known about the person's place, and the values of the expected
// plan joined by spaces. The last row casts a kind outside the union to reach the default branch.
test.each<[string, TryItContext, string]>([
  ['show-editing', { editablePageOpen: true, recentPage: 'w/a.html' }, 'spotlight'],
  ['show-editing', { recentPage: 'w/a.html' }, 'open-then-spotlight w/a.html'],
  ['show-editing', {}, 'create-empty'],
  ['collect-answers', { editablePageOpen: true }, 'ai-edit whatsNew.collect.promptEdit'],
  ['collect-answers', {}, 'create whatsNew.collect.promptCreate'],
  ['analyze-answers', { answers: ANSWERS }, 'open-analysis p'],
  [
    'analyze-answers',
    { answers: { ...ANSWERS, realCount: 0 } },
    'create whatsNew.analyze.promptCreate whatsNew.analyze.noAnswers',
  ],
  [
    'analyze-answers',
    { answers: { ...ANSWERS, datasetId: '' } },
    'create whatsNew.analyze.promptCreate whatsNew.analyze.noAnswers',
  ],
  ['present-slides', {}, 'create-slides whatsNew.present.topic'],
  ['chat-ask', {}, 'open-chat whatsNew.chatAsk.prompt'],
  ['chat-make', {}, 'open-chat whatsNew.chatMake.prompt'],
  ['chat-files', {}, 'open-chat whatsNew.chatFiles.prompt whatsNew.chatFiles.note'],
  ['chat-find', {}, 'open-chat'],
  ['video-make', {}, 'create-video'],
  ['video-chat', {}, 'open-chat-video chat.start.videoMsg'],
  ['video-share', { latestExplainer: 'w/film.html' }, 'open-export w/film.html'],
  ['video-share', {}, 'create-video whatsNew.videoShare.noVideo'],
  ['something else', { editablePageOpen: true }, 'create-empty'],
])('%s with %j: %s', (kind, context, plan) => {
  // The order of the words is the order in which planTryIt writes its properties: step first, a
  // note last. A target is cut down to its pageId. The null prompt of "chat-find" becomes an empty
  // string, and trim removes the space it leaves, which gives "open-chat".
  const said = Object.values(planTryIt(kind as TryItKind, context)).map((part) =>
    typeof part === 'object' ? (part?.pageId ?? '') : part,
  );
  expect(said.join(' ').trim()).toBe(plan);
});

test('the first form that has heard from somebody, and whose page is still there', () => {
  // A usable record by default, with a page and two answers; `more` is spread last and overrides
  // that.
  const record = (id: unknown, more: object) => ({
    id,
    createdFromPageId: `page of ${id}`,
    realCount: 2,
    ...more,
  });
  // The first four each fail for one reason: no answers, a count that isn't a number, a deleted
  // page, no page id. "found" also shows the tidying: "4" becomes 4, a blank path becomes null,
  // and a blank title gives way to the name, whose spaces are kept.
  const datasets = [
    record('empty', { realCount: '0' }),
    record('odd', { realCount: 'some' }),
    record('gone', { sourcePage: { deleted: true } }),
    record('nowhere', { createdFromPageId: '' }),
    record('late', {}),
    record('found', { realCount: '4', sourcePage: { filePath: ' ', title: '  ', name: ' Fair ' } }),
    record(7, {}),
    null,
  ];
  // This list sets the order, not the datasets: "late" comes before "found" above but after it
  // here, so "found" wins. "missing" has no record, and the number 7 is passed over although a
  // record carries it.
  const ids = ['missing', 7, 'empty', 'odd', 'gone', 'nowhere', 'found', 'late'];
  expect(pickAnswersTarget(datasets, ids)).toEqual({
    pageId: 'page of found',
    datasetId: 'found',
    filePath: null,
    name: ' Fair ',
    realCount: 4,
  });
  // The first six ids end just before "found", so none of them is usable. Null in place of the
  // list gives null as well.
  expect([pickAnswersTarget(datasets, ids.slice(0, 6)), pickAnswersTarget(datasets, null)]).toEqual([
    null,
    null,
  ]);
});

test('where it goes on is shown once the thing is there and the person rests', () => {
  const kind = followUpFor('present-slides', { step: 'create-slides', topicKey: '' })!;
  // Armed at 0, so `now` in the facts is also the age of the hint.
  const hint = { kind, armedAt: 0, sawGeneration: true };
  const facts: FollowUpFacts = {
    now: 5,
    generating: false,
    busy: false,
    presenting: false,
    guideActive: false,
    pageOpen: true,
  };
  const due = (more: Partial<FollowUpFacts>, of = hint) => followUpHintDue(of, { ...facts, ...more });
  // Each call changes one thing in a state that is ready to show. Unfinished generation, no open
  // page or an active guide only delay the hint; presenting already, or outliving
  // FOLLOW_UP_LASTS_MS by 1 ms, ends it.
  expect([
    due({}),
    due({}, { ...hint, sawGeneration: false }),
    due({ generating: true }),
    due({ pageOpen: false }),
    due({ guideActive: true }),
    due({ presenting: true }),
    due({ now: FOLLOW_UP_LASTS_MS + 1 }),
  ]).toEqual(['show', 'wait', 'wait', 'wait', 'wait', 'drop', 'drop']);
  expect(followUpFor('chat-make', { step: 'open-chat', promptKey: null })).toBeNull();
});
