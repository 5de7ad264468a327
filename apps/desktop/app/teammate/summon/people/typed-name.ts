// The name after an "@" that isn't settled yet: it is still being typed, or several people bear it.
import type { AskDestination } from './destination.ts';
import type { PeopleDirectory } from './directory.ts';
import { namesakes, type ResolvedName, suggest } from './name-reading.ts';

export interface TypedName {
  /** Without the "@". */
  partial: string;
  /** Whom it can mean. */
  names: readonly ResolvedName[];
  /** The text without it. */
  rest: string;
}

/** The last name of the text; null where there is none. */
export function typedName(text: string, d: PeopleDirectory, dest: AskDestination): TypedName | null {
  const at = text.search(/(?<!\S)@(?!\s)[^@]*$/);
  if (at < 0) return null;
  const after = text.slice(at + 1);
  const upTo = (end: number, names: readonly ResolvedName[]): TypedName => ({
    partial: after.slice(0, end),
    names,
    rest: text.slice(0, at) + after.slice(end).trimStart(),
  });
  const names = suggest(after, d, dest);
  // "@anna s"
  if (names.length > 0 || !/\s/.test(after)) return upTo(after.length, names);
  // "@anna the lease": one of two.
  const first = after.search(/\s/);
  const same = namesakes(after.slice(0, first), d, dest);
  return same.length > 0 ? upTo(first, same) : null;
}
