// Who is shown the way, and when.
import { expect, test } from 'vitest';
import {
  coachSeen,
  type EditorFacts,
  nextEditorCoach,
  PUBLISH_AFTER_EDIT_MS,
  PUBLISH_AFTER_IDLE_MS,
  type SeenFacts,
  type TourFacts,
  tourDecision,
} from './decisions.ts';
import { parseDeviceSeen, writeDeviceSeen } from './device-seen.ts';

/**
 * An account that has arrived and knows of nothing. Each row changes only what it is about, and
 * with the empty list the answer is a plain false.
 */
const NOBODY: SeenFacts = {
  deviceSeen: [],
  hasCompletedGeneration: false,
  hasPublished: false,
  legacyTourDone: false,
  legacyEditHintSeen: false,
  seenAnnouncements: [],
};

// The words stand for tour, edit and publish, in this order. Without the account's list the answer
// is unknown, except where something else settles it, as the device does for edit. Either earlier
// guide also settles publish.
test.each<[Partial<SeenFacts>, string]>([
  [{}, 'false false false'],
  [{ seenAnnouncements: undefined }, 'unknown unknown unknown'],
  [{ seenAnnouncements: undefined, deviceSeen: ['edit'] }, 'unknown true unknown'],
  [{ seenAnnouncements: ['coach:publish'] }, 'false false true'],
  [{ hasCompletedGeneration: true }, 'true false false'],
  [{ hasPublished: true }, 'false false true'],
  [{ legacyTourDone: true }, 'true false true'],
  [{ legacyEditHintSeen: true }, 'false true true'],
])('with %j, tour, edit and publish are seen: %s', (facts, seen) => {
  const all = (['tour', 'edit', 'publish'] as const).map((key) => coachSeen(key, { ...NOBODY, ...facts }));
  expect(all.join(' ')).toBe(seen);
});

// What rules the tour out is asked before what delays it: a tour already seen is never shown, even
// in the editor where it would otherwise wait, and a device that forbids it needn't know whether
// it was seen.
test.each<[Partial<TourFacts>, string]>([
  [{}, 'show'],
  [{ signedIn: false }, 'never'],
  [{ isGuest: true }, 'never'],
  [{ deviceAllows: false, seen: 'unknown' }, 'never'],
  [{ createdThisSession: true }, 'never'],
  [{ seen: true, inEditor: true }, 'never'],
  [{ seen: 'unknown' }, 'wait'],
  [{ inEditor: true }, 'wait'],
  [{ blocked: true }, 'wait'],
])('the tour of %j: %s', (facts, decision) => {
  const free = { signedIn: true, isGuest: false, seen: false, deviceAllows: true, createdThisSession: false };
  expect(tourDecision({ ...free, inEditor: false, blocked: false, ...facts })).toBe(decision);
});

/**
 * The first edit lies 9 ms before the last, so a row at the limit shows which of the two is
 * counted.
 */
const edited = (since: number) => ({ sinceFirstEditMs: since + 9, sinceLastEditMs: since });

// The edit hint goes first, even when publishing is due. After an edit only the time since the
// last one counts: at 44,999 ms nothing comes, though the page has been open for the full four
// minutes.
test.each<[Partial<EditorFacts>, string | null]>([
  [{ seenEdit: false, ...edited(PUBLISH_AFTER_EDIT_MS) }, 'edit'],
  [{ seenEdit: false, canPublish: false }, 'edit'],
  [{ seenEdit: false, seenPublish: 'unknown' }, null],
  [{ seenEdit: false, busy: true }, null],
  [edited(PUBLISH_AFTER_EDIT_MS), 'publish'],
  [{ ...edited(PUBLISH_AFTER_EDIT_MS - 1), openForMs: PUBLISH_AFTER_IDLE_MS }, null],
  [{ openForMs: PUBLISH_AFTER_IDLE_MS }, 'publish'],
  [{ openForMs: PUBLISH_AFTER_IDLE_MS - 1 }, null],
  [{ openForMs: PUBLISH_AFTER_IDLE_MS, canPublish: false }, null],
  [{ openForMs: PUBLISH_AFTER_IDLE_MS, seenPublish: true }, null],
])('over a page with %j comes: %s', (facts, next) => {
  // Opened just now and not edited, so a row without edits is decided by openForMs alone.
  const quiet = { editablePageOpen: true, busy: false, makeItYoursOpen: false, openForMs: 0 };
  const seen = { seenEdit: true, seenPublish: false, canPublish: true };
  expect(nextEditorCoach({ ...quiet, ...seen, sinceFirstEditMs: null, sinceLastEditMs: null, ...facts })).toBe(
    next,
  );
});

test('a device keeps what it knows, and drops what is no hint', () => {
  // 'other' is no known hint and 7 is no text, so both are dropped on reading, and again when
  // Ada's list is written anew. Ben's entry stays untouched.
  const text = JSON.stringify({ ada: ['edit', 'other', 7], ben: ['tour'] });
  expect(parseDeviceSeen(text, 'ada')).toEqual(['edit']);
  expect(JSON.parse(writeDeviceSeen(text, 'ada', 'publish'))).toEqual({
    ada: ['edit', 'publish'],
    ben: ['tour'],
  });
  // Valid JSON that isn't a record of people is replaced by a new one that holds just this entry.
  expect(writeDeviceSeen('["x"]', 'ada', 'tour')).toBe('{"ada":["tour"]}');
});
