// One has filtered a table while the other has sorted it: both have changed its tag, each in another attribute. Taken word for word, these would be
// two tags, and two tables.
import { computeMinimalEdit, type TextSplice } from '../../text/text-merge.ts';
import { withSplices } from '../../text/with-splices.ts';
import { ELEMENT_ID_ATTR } from '../element-id.ts';
import type { Texts } from './both.ts';

/**
 * All three with the attributes of both in such tags. Where both have changed the same attribute, the tag stays as each has it, unless `areTheirs`
 * says that the other's counts.
 */
export function withTagsOfBoth([base, mine, theirs]: Texts, areTheirs = false): Texts {
  const edit = computeMinimalEdit(base, mine);
  if (!edit) return [base, mine, theirs];
  // Most changes are of words alone.
  const start = mine.lastIndexOf('<', edit.index);
  const end = mine.indexOf('>', edit.index + edit.insert.length) + 1;
  const own = tagsIn(mine, Math.max(0, start), end || mine.length);
  if (own.size === 0) return [base, mine, theirs];
  const [before, there] = [tagsIn(base), tagsIn(theirs)];
  const splices: [TextSplice[], TextSplice[], TextSplice[]] = [[], [], []];
  for (const [id, { tag, index }] of own) {
    const [was, other] = [before.get(id), there.get(id)];
    if (!was || !other || [was.tag, other.tag].includes(tag) || was.tag === other.tag) continue;
    const insert = tagOfBoth(was.tag, tag, other.tag, areTheirs);
    if (insert === null) continue;
    for (const [at, one] of [was, { tag, index }, other].entries())
      splices[at]!.push({ index: one.index, deleteCount: one.tag.length, insert });
  }
  const fromEnd = (some: TextSplice[]) => some.sort((one, other) => other.index - one.index);
  return [base, mine, theirs].map((text, at) => withSplices(text, fromEnd(splices[at]!))) as Texts;
}

interface Tag {
  tag: string;
  index: number;
}

/** By the ids that they hold. */
function tagsIn(text: string, start = 0, end = text.length): Map<string, Tag> {
  const stretch = start > 0 || end < text.length ? text.slice(start, end) : text;
  return new Map(
    Array.from(stretch.matchAll(TAG), ({ 0: tag, 1: id, index }) => [id!, { tag, index: start + index }]),
  );
}

const TAG = new RegExp(`<[a-z][^<>]* ${ELEMENT_ID_ATTR}="([^"]*)"[^<>]*>`, 'gi');
const ATTRIBUTE = /\s+([^\s=<>"'/]+)(?:\s*=\s*(?:"[^"]*"|'[^']*'|[^\s"'<>]+))?/g;
const BARE_TAG = /^(<[^\s=<>"'/]+)(\s*\/?>)$/;

/** Theirs, with what the person has changed of it. Null where both have changed the same, or a tag isn't understood whole. */
function tagOfBoth(base: string, mine: string, theirs: string, areTheirs: boolean): string | null {
  const bare = [base, mine, theirs].map((tag) => BARE_TAG.exec(tag.replace(ATTRIBUTE, '')));
  const [old, own, name] = bare.map((found) => found?.[1]);
  // A heading that one has made of it is one.
  if (!old || !own || !name || (own !== old && name !== old && own !== name)) return null;
  const [was, here, there] = [base, mine, theirs].map(
    (tag) => new Map(Array.from(tag.matchAll(ATTRIBUTE), ([attribute, name]) => [name!, attribute])),
  ) as [Map<string, string>, Map<string, string>, Map<string, string>];
  for (const name of new Set([...was.keys(), ...here.keys()])) {
    const [before, now, other] = [was.get(name), here.get(name), there.get(name)];
    if (now === before || now === other) continue;
    if (other !== before) {
      if (areTheirs) continue;
      return null;
    }
    if (now === undefined) there.delete(name);
    else there.set(name, now);
  }
  return (name === old ? own : name) + [...there.values()].join('') + bare[2]![2];
}
