// Rules and grants as a window sends them: anything may come, and a field that isn't read would make a rule that sends say less
// than it did. So whatever isn't whole is refused.

import { isId } from '#shared/teammate/patterns.ts';
import { clampCap } from '#shared/teammate/standing/daily-cap.ts';
import type {
  EngineGrant,
  EngineScope,
  GrantReceiver,
  NewEngineRule,
  NewGrant,
  RuleSource,
} from '#shared/teammate/standing/engine-records.ts';
import { expandTopics } from '#shared/teammate/standing/topics.ts';
import { AgentError } from '../agent-error.ts';

const MOST_NAMED = 100;
const WORDS_CHARS = 500;
const SOURCES: readonly unknown[] = [
  'said',
  'suggested',
  'onboarding',
  'starter',
  'remembered',
] satisfies RuleSource[];

/** Fails with "BAD_RULE", and with "RULE_TOO_WIDE" for one that would send to anybody, or any file. */
export function ruleIn(given: unknown): NewEngineRule {
  const { effect, words, scope, source, dailyCap, ...lists } = Object(given) as Record<string, unknown>;
  if (effect !== 'auto' && effect !== 'hold' && effect !== 'lock') throw bad();
  const named = {
    topics: expandTopics(textsIn(lists.topics)),
    families: [],
    folders: textsIn(lists.folders),
    fileTypes: textsIn(lists.fileTypes),
    keywords: textsIn(lists.keywords),
  };
  const to = scopeIn(scope, textsIn(lists.people));
  if (effect === 'auto') {
    const isFor = to.kind === 'team' || to.kind === 'people';
    const isNamed = Object.values(named).some((list) => list.length > 0);
    if (!isFor || !isNamed) throw new AgentError('RULE_TOO_WIDE', 422);
  }
  return {
    effect,
    words: wordsIn(words),
    ...named,
    people: to.kind === 'people' ? to.ids! : [],
    scope: to,
    source: SOURCES.includes(source) ? (source as RuleSource) : 'said',
    ...(effect === 'auto' && { dailyCap: clampCap(dailyCap) }),
  };
}

export function grantIn(given: unknown, own: string): NewGrant {
  const {
    deviceId = own,
    folder,
    folderName,
    to,
    toName,
    family,
    madeFrom,
    fromTargetId,
    words,
    dailyCap,
  } = Object(given) as Record<string, unknown>;
  const isFamily = family === null || family === undefined || isText(family);
  if (!isId(deviceId) || !isText(folder) || !isFamily) throw bad();
  const grant: EngineGrant = {
    deviceId,
    folder,
    to: receiverIn(to),
    ...(isText(folderName) && { folderName: folderName.slice(0, 120) }),
    ...(isText(toName) && { toName: toName.slice(0, 120) }),
    ...(isText(family) && { family }),
    madeFrom: madeFrom === 'said' || madeFrom === 'suggested' ? madeFrom : 'card',
    ...(isId(fromTargetId) && { fromTargetId }),
  };
  return { ...grant, words: wordsIn(words), ...(dailyCap !== undefined && { dailyCap: clampCap(dailyCap) }) };
}

function receiverIn(to: unknown): GrantReceiver {
  const { kind, userId, workspaceId } = Object(to) as Record<string, unknown>;
  if (kind === 'team' && isId(workspaceId)) return { kind, workspaceId };
  if (kind !== 'person' || !isId(userId)) throw bad();
  // A workspace that can't be read must not mean every one.
  if (workspaceId !== undefined && !isId(workspaceId)) throw bad();
  return { kind, userId, ...(workspaceId !== undefined && { workspaceId }) };
}

function scopeIn(scope: unknown, people: string[]): EngineScope {
  const { kind, ids } = Object(scope) as Record<string, unknown>;
  if (kind === 'anyone' || kind === 'team') return { kind };
  if (kind !== 'people' && kind !== 'firms') throw bad();
  const known = ids === undefined ? people : textsIn(ids);
  // One for nobody would protect nothing.
  if (!known.every(isId) || (kind === 'people' && known.length === 0)) throw bad();
  return { kind, ids: known };
}

function textsIn(list: unknown): string[] {
  if (list === undefined) return [];
  const isList = Array.isArray(list) && list.length <= MOST_NAMED && list.every(isText);
  if (!isList) throw bad();
  return [...new Set(list as string[])];
}

const isText = (value: unknown): value is string =>
  typeof value === 'string' && value.trim() !== '' && value.length <= 4096;

const wordsIn = (words: unknown): string => (typeof words === 'string' ? words.slice(0, WORDS_CHARS) : '');

const bad = () => new AgentError('BAD_RULE', 400);
