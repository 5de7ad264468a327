// A rule that keeps files back, as the person's computers tell it each other, and as it holds on one of them.
import { isAbsolute, join, relative, sep } from 'node:path';
import type { EngineRule } from '#shared/teammate/standing/engine-records.ts';
import type { KeptRule } from '#shared/teammate/standing/rule-note.ts';
import { ruleIn } from './rule-in.ts';

export function saidToOthers(rule: EngineRule, home: string): KeptRule {
  const { effect, words, topics, fileTypes, keywords, people, scope, source, enabled, createdAt } = rule;
  const folders = namesOf(rule, home);
  return { effect, words, topics, folders, fileTypes, keywords, people, scope, source, enabled, createdAt };
}

/** `known` is the rule as it was here so far. Null for what can't be read, or would send files. */
export function heardHere(
  id: string,
  said: unknown,
  known: EngineRule | undefined,
  home: string,
): EngineRule | null {
  const { enabled, createdAt } = Object(said) as Partial<KeptRule>;
  const rule = readIn(said);
  if (!rule || rule.effect === 'auto') return null;
  const before = known ? namesOf(known, home) : [];
  const isAsBefore = known && rule.folders.every((name) => before.includes(name));
  const { calledElsewhere, count } = known ?? {};
  return {
    ...rule,
    id,
    folders: rule.folders.flatMap((name) => {
      const here = known?.folders.filter((path) => nameOf(path, known, home) === name) ?? [];
      return here.length > 0 ? here : placeOf(name, home);
    }),
    enabled: enabled !== false,
    createdAt: Number.isFinite(createdAt) ? createdAt! : Date.now(),
    ...(calledElsewhere && { calledElsewhere }),
    ...(count !== undefined && { count }),
    ...((isAsBefore ? known.isFromElsewhere : true) && { isFromElsewhere: true as const }),
  };
}

/** What a rule changes by when a folder of it gets another name here: on the other computers it is called as before. */
export function followed(
  rule: EngineRule,
  { from, to, isReplaced }: { from: string; to: string; isReplaced: boolean },
  home: string,
): Pick<EngineRule, 'folders' | 'calledElsewhere'> {
  const others = isReplaced ? rule.folders : rule.folders.filter((path) => path !== from);
  return {
    folders: [...new Set([...others, to])],
    calledElsewhere: { ...rule.calledElsewhere, [to]: nameOf(from, rule, home) },
  };
}

/** A rule as the person says it anew. Windows know a folder that isn't shared on this computer by the last part of its path only. */
export function changedHere(said: EngineRule, before: EngineRule): EngineRule {
  const { calledElsewhere, isFromElsewhere } = before;
  const lastOf = (path: string) => path.split(/[\\/]/).findLast(Boolean);
  const folders = said.folders.flatMap((name) => {
    const known = before.folders.filter((path) => lastOf(path) === name);
    return known.length > 0 ? known : name;
  });
  const isStill =
    isFromElsewhere && said.effect !== 'auto' && folders.every((path) => before.folders.includes(path));
  return {
    ...said,
    folders: [...new Set(folders)],
    ...(calledElsewhere && { calledElsewhere }),
    ...(isStill && { isFromElsewhere }),
  };
}

function readIn(said: unknown): ReturnType<typeof ruleIn> | null {
  try {
    return ruleIn(said);
  } catch {
    return null;
  }
}

const namesOf = (rule: EngineRule, home: string): string[] =>
  [...new Set(rule.folders.map((path) => nameOf(path, rule, home)))].sort();

/** "~/Papers/Clients": most people have their folders at the same places of each home. */
function nameOf(path: string, { calledElsewhere = {} }: EngineRule, home: string): string {
  if (Object.hasOwn(calledElsewhere, path)) return calledElsewhere[path]!;
  const within = relative(home, path);
  // One of another system's is no path here.
  const isOutside = !isAbsolute(path) || isAbsolute(within) || within.split(sep)[0] === '..';
  return (isOutside ? path : join('~', within)).split(sep).join('/');
}

function placeOf(name: string, home: string): string {
  const [first, ...within] = name.split('/');
  return first === '~' ? join(home, ...within) : name;
}
