// Reads what the computer that keeps the rules tells, whatever its version: a field of the wrong type counts as missing, and a
// record that can't be read is null.
import type { RuleEffect, RuleSource, SuggestionKind } from '#shared/teammate/standing/engine-records.ts';
import { collapseTopics, isTopic } from '#shared/teammate/standing/topics.ts';
import type { RuleDraft, RuleWho } from '../reading/rule-draft.ts';
import { KIND_FROM_ENGINE } from './kinds.ts';
import type { NameBook } from './name-book.ts';
import type {
  AutoSend,
  HeldAsk,
  PreviewSample,
  PreviewTick,
  RuleGrant,
  RuleSuggestion,
  RulesActivity,
  StandingRule,
} from './types.ts';

/**
 * Each reader takes one unknown record, picks its fields through the small checks at the end, and
 * builds the screens' shape with names from the book. Records that lack what identifies them come
 * back as null, while lesser fields fall back to a default or are left out. Rules and suggestions
 * share the draft reader, and held asks and sent files share aboutAsk. Nothing here throws on a
 * null record or keeps state between calls. The cap below is for auto rules that come without a
 * usable one.
 */
const USUAL_CAP = 20;
/**
 * A grant's toName is cut to this length.
 */
const NAME_CHARS = 120;
/**
 * Typed as unknown so that includes() takes an unchecked value. The satisfies clause rejects a
 * wrong entry but doesn't notice a missing one: an effect added to RuleEffect and not here makes
 * its rules unreadable.
 */
const EFFECTS: readonly unknown[] = ['auto', 'hold', 'lock'] satisfies RuleEffect[];
/**
 * A source outside this list doesn't cost the rule; it is read as 'said'.
 */
const ORIGINS: readonly unknown[] = [
  'said',
  'suggested',
  'onboarding',
  'starter',
  'remembered',
  'folder-switch',
] satisfies RuleSource[];
/**
 * A suggestion of a kind outside this list is dropped.
 */
const SUGGESTIONS: readonly unknown[] = [
  'loosen',
  'make-rule',
  'tighten',
  'starter',
] satisfies SuggestionKind[];

/**
 * Needs a text id and a readable draft, else null. A rule counts as on unless enabled is exactly
 * false, so a record without the field is on.
 */
export function ruleFromEngine(record: unknown, book: NameBook): StandingRule | null {
  const { id, enabled, source, createdAt, folderSwitch, count, asks, scope, closedTo, waits } = fields(record);
  const draft = draftFromEngine(record, book);
  if (!isText(id) || !draft) return null;
  const isAuto = draft.effect === 'auto';
  // Only an auto rule carries a grant. One that can't be read is left out, and the rule itself
  // stays.
  const grant = isAuto ? grantFromEngine(fields(record).grant, book) : null;
  const team = fields(scope);
  return {
    ...draft,
    id,
    on: enabled !== false,
    origin: ORIGINS.includes(source) ? (source as RuleSource) : 'said',
    createdAt: numberOr(createdAt, 0),
    ...(grant && { grant }),
    ...(isText(folderSwitch) && { folderName: book.folderName(folderSwitch) }),
    ...(isNumber(count) && { count }),
    ...(isNumber(asks) && { asks }),
    ...(team.kind === 'team' && Array.isArray(team.ids) && { teamIds: textsIn(team.ids) }),
    ...(closedTo !== undefined && { closedTo: listsIn(closedTo) }),
    ...((waits === 'start' || waits === 'stop') && { waits }),
  };
}

/** What a rule says, without what keeping it adds. */
export function draftFromEngine(record: unknown, book: NameBook): RuleDraft | null {
  const { effect, words, scope, people, topics, folders, fileTypes, keywords, dailyCap } = fields(record);
  // There is no default effect: a rule whose effect isn't known can't be shown as something it may
  // not be, so the whole draft is null.
  if (!EFFECTS.includes(effect)) return null;
  return {
    words: textOr(words, ''),
    effect: effect as RuleEffect,
    who: whoFromEngine(scope, people, book),
    what: {
      topics: collapseTopics(textsIn(topics)),
      folders: textsIn(folders).map(book.folderName),
      kinds: textsIn(fileTypes).map((kind) => KIND_FROM_ENGINE[kind] ?? kind),
      keywords: textsIn(keywords),
    },
    ...(effect === 'auto' && { dailyCap: numberOr(dailyCap, USUAL_CAP) }),
    hard: effect === 'lock',
  };
}

/**
 * Scope kinds 'team', 'firms' and 'people' decide by themselves. For any other kind the separate
 * people list counts: with people ['u1'] the rule is about u1, with an empty list it is about
 * anyone.
 */
export function whoFromEngine(scope: unknown, people: unknown, book: NameBook): RuleWho {
  const { kind, ids } = fields(scope);
  if (kind === 'team') return { kind: 'team' };
  if (kind === 'firms') {
    const firms = textsIn(ids);
    // Firms without a known name are skipped, so names can be shorter than ids and the two must
    // not be paired by position.
    return { kind: 'firm', ids: firms, names: firms.flatMap((id) => book.firm(id) ?? []) };
  }
  const persons = textsIn(kind === 'people' ? ids : people);
  // An empty list under kind 'people' stays 'people' with no ids. Reading it as 'anyone' would
  // widen the rule from nobody to everybody.
  if (kind !== 'people' && persons.length === 0) return { kind: 'anyone' };
  // Unknown people get an empty name, which keeps names[i] belonging to ids[i].
  return { kind: 'people', ids: persons, names: persons.map((id) => book.person(id) ?? '') };
}

/**
 * Null without a device, a non-empty folder and a complete receiver: a person needs userId, a team
 * needs workspaceId. An unknown madeFrom is read as 'card'.
 */
export function grantFromEngine(record: unknown, book: NameBook): RuleGrant | null {
  const { deviceId, folder, folderName, to, toName, family, madeFrom, fromTargetId } = fields(record);
  const { kind, userId, workspaceId } = fields(to);
  if (!isText(deviceId) || !isFilled(folder)) return null;
  const person = kind === 'person' && isText(userId);
  if (!person && !(kind === 'team' && isText(workspaceId))) return null;
  return {
    deviceId,
    folder,
    folderName: isFilled(folderName) ? folderName : book.folderName(folder),
    to: person
      ? { kind: 'person', userId, ...(isFilled(workspaceId) && { workspaceId }) }
      : { kind: 'team', workspaceId: workspaceId as string },
    ...(isText(toName) && { toName: toName.slice(0, NAME_CHARS) }),
    ...(isFilled(family) && { family }),
    madeFrom: madeFrom === 'said' || madeFrom === 'suggested' ? madeFrom : 'card',
    ...(isText(fromTargetId) && { fromTargetId }),
  };
}

/**
 * Only ref is required. The receiver's id is kept even when the book has no name for it.
 */
export function sampleFromEngine(record: unknown, book: NameBook): PreviewSample | null {
  const { ref, name, kind, topic, to, at } = fields(record);
  if (!isText(ref)) return null;
  const toName = isFilled(to) ? book.person(to) : undefined;
  return {
    id: ref,
    title: textOr(name, ''),
    kind: isText(kind) ? (KIND_FROM_ENGINE[kind] ?? kind) : 'doc',
    ...(isTopic(topic) && { topic }),
    ...(isFilled(to) && { toId: to }),
    ...(toName !== undefined && { to: toName }),
    ...(isNumber(at) && { at }),
  };
}

/**
 * The three counts are required, and the preview fails with BAD_ANSWER on null. Only done: true
 * ends it; a missing done leads to another call.
 */
export function tickFromEngine(record: unknown, book: NameBook): PreviewTick | null {
  const { scanned, total, matched, categories, samples, done, asksLookedAt, files } = fields(record);
  if (!isNumber(scanned) || !isNumber(total) || !isNumber(matched)) return null;
  return {
    scanned,
    total,
    matched,
    categories: listIn(categories).flatMap((one) => {
      const { topic, count } = fields(one);
      // 'other' is let through beside what isTopic accepts; a category without a finite count is
      // dropped.
      return isNumber(count) && (topic === 'other' || isTopic(topic)) ? [{ topic, count }] : [];
    }),
    samples: listIn(samples).flatMap((one) => sampleFromEngine(one, book) ?? []),
    done: done === true,
    ...(isNumber(asksLookedAt) && { asksLookedAt }),
    ...(isNumber(files) && { files }),
  };
}

export function suggestionFromEngine(record: unknown, book: NameBook): RuleSuggestion | null {
  const { id, kind, at, rules, evidence, applied } = fields(record);
  if (!isText(id) || !SUGGESTIONS.includes(kind)) return null;
  // Unreadable rules are skipped one by one, and a missing count becomes 0.
  const lines = listIn(rules).flatMap((rule) => {
    const draft = draftFromEngine(rule, book);
    return draft ? [{ ...draft, count: numberOr(fields(rule).count, 0) }] : [];
  });
  // The first readable rule becomes the draft. Without one there is nothing to suggest, so the
  // result is null.
  const [first] = lines;
  if (!first) return null;
  // Takes the count off again, since it belongs to the lines and not to a draft.
  const { count: _, ...draft } = first;
  const { personId, times, folder, files, kinds } = fields(evidence);
  const person = isText(personId) ? book.person(personId) : undefined;
  const isStarter = kind === 'starter';
  return {
    id,
    kind: kind as SuggestionKind,
    at: numberOr(at, 0),
    draft,
    evidence: {
      ...(isNumber(times) && { times }),
      ...(person !== undefined && { person }),
      ...(isFilled(folder) && { folder: book.folderName(folder) }),
      ...(isNumber(files) && { files }),
      ...(isStarter && { kinds: countsIn(kinds) }),
    },
    ...(isStarter && { lines }),
    ...(applied === true && { applied }),
  };
}

/**
 * Any state but 'sent' or 'declined' is read as 'held'.
 */
export function heldFromEngine(record: unknown, book: NameBook): HeldAsk | null {
  const about = aboutAsk(record, book);
  const { ref, state, topic, isPrivate } = fields(record);
  if (!about) return null;
  return {
    ...about,
    ...(isText(ref) && { ref }),
    ...(isTopic(topic) && { topic }),
    ...(isPrivate === true && { isPrivate }),
    state: state === 'sent' || state === 'declined' ? state : 'held',
  };
}

export function autoFromEngine(record: unknown, book: NameBook): AutoSend | null {
  const about = aboutAsk(record, book);
  const { state, downloaded } = fields(record);
  if (!about) return null;
  // Only these three states are passed on; anything else reads as 'sent'.
  const isOver = state === 'withdrawn' || state === 'stopped' || state === 'wrong';
  return { ...about, downloaded: downloaded === true, state: isOver ? state : 'sent' };
}

export function activityFromEngine(record: unknown): RulesActivity {
  const { autoSent, held, askedYou } = fields(record);
  return { autoSent: numberOr(autoSent, 0), held: numberOr(held, 0), askedYou: numberOr(askedYou, 0) };
}

/**
 * All three ids must be text. The requester's name comes from the record first, then from the
 * book, and is empty when neither has it.
 */
function aboutAsk(record: unknown, book: NameBook) {
  const { targetId, askId, ruleId, at, requesterId, requester, ruleWords, title } = fields(record);
  if (!isText(targetId) || !isText(askId) || !isText(ruleId)) return null;
  const id = textOr(requesterId, '');
  return {
    targetId,
    askId,
    ruleId,
    at: numberOr(at, 0),
    requesterId: id,
    requester: isFilled(requester) ? requester : (book.person(id) ?? ''),
    ruleWords: textOr(ruleWords, ''),
    title: textOr(title, ''),
  };
}

type Fields = Record<string, unknown>;

/**
 * Object() gives an empty object for null and undefined, so the readers can destructure any value.
 */
const fields = (value: unknown): Fields => Object(value) as Fields;
const isText = (value: unknown): value is string => typeof value === 'string';
const isFilled = (value: unknown): value is string => isText(value) && value !== '';
/**
 * Number.isFinite doesn't convert: '5', NaN and Infinity all count as missing.
 */
const isNumber = (value: unknown): value is number => Number.isFinite(value);
const textOr = (value: unknown, other: string): string => (isText(value) ? value : other);
const numberOr = (value: unknown, other: number): number => (isNumber(value) ? value : other);
export const listIn = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);
const textsIn = (value: unknown): string[] => listIn(value).filter(isText);

/**
 * Keeps each name, even when its list is unusable: { a: ['x', 3], b: null } becomes { a: ['x'], b:
 * [] }.
 */
function listsIn(value: unknown): Record<string, string[]> {
  return Object.fromEntries(Object.entries(fields(value)).map(([name, list]) => [name, textsIn(list)]));
}

/**
 * Drops entries that aren't finite numbers: { a: 3, b: '2' } becomes { a: 3 }.
 */
function countsIn(value: unknown): Record<string, number> {
  return Object.fromEntries(
    Object.entries(fields(value)).filter((entry): entry is [string, number] => isNumber(entry[1])),
  );
}
