// How the things that one clause names bear on each other. Whatever may narrow several of them narrows them all.
import type { RuleWhat } from '../rule-draft.ts';

export interface Thing {
  at: number;
  end: number;
  what: RuleWhat;
  /** "Invoices for Acme": another name may follow. */
  endsInTitle?: boolean;
}

/** What stands between two places of the clause: commas, "and", signs in place of what was read before. */
type SignsBetween = (from: number, to: number) => readonly string[];

/** "open" when nobody can tell which files are meant. */
export function joinedThings(things: readonly Thing[], between: SignsBetween): readonly Thing[] | 'open' {
  const apart = narrowed(things, between);
  return apart === 'open' ? apart : shared(apart);
}

/** Only somebody, a folder or "without asking" stands there. */
export function leans(signs: readonly string[]): boolean {
  return signs.every((sign) => /^[|=@#]+$/.test(sign));
}

/** "Invoices to Ben from Acme" are invoices from Acme, and nothing else from there. */
function narrowed(things: readonly Thing[], between: SignsBetween): readonly Thing[] | 'open' {
  const found: Thing[] = [];
  for (const thing of things) {
    const before = found.at(-1);
    const signs = before ? between(before.end, thing.at) : [];
    if (before && leans(signs)) {
      if (LISTS.some((list) => before.what[list].length > 0 && thing.what[list].length > 0)) return 'open';
      const endsInTitle = thing.what.keywords.length > 0;
      found[found.length - 1] = { ...thing, what: united([before.what, thing.what]), endsInTitle };
    } else {
      // "Invoices, blacked out": no other files.
      const isAside = signs.every((sign) => /^[|=@#,]+$/.test(sign)) && thing === things.at(-1);
      if (before && isAside && !isNamed(thing)) return 'open';
      found.push(thing);
    }
  }
  return found;
}

const LISTS = ['topics', 'kinds', 'keywords'] as const;

/** "Invoices for Acme and Globex", "Acme and Globex invoices" are of both; "photos and invoices from Acme" are all Acme's. */
function shared(things: readonly Thing[]): Thing[] {
  let before: Thing | undefined;
  const each = things.map((thing) => {
    const isShared = before?.endsInTitle && !isNamed(thing);
    const what = isShared && { ...before!.what, keywords: thing.what.keywords };
    before = what ? { ...before!, at: thing.at, what } : thing;
    return before;
  });
  const isTitled = (thing: Thing): boolean => thing.what.keywords.length > 0 && isNamed(thing);
  return each.map((thing, at) => {
    const behind = each[at + 1];
    if (thing.what.keywords.length > 0) {
      const isOfNext = !isNamed(thing) && behind && isTitled(behind) && !behind.endsInTitle;
      return isOfNext ? { ...thing, what: { ...behind.what, keywords: thing.what.keywords } } : thing;
    }
    const next = each.slice(at + 1).find(isTitled);
    const last = each.slice(0, at).findLast(isTitled);
    const titled = next?.endsInTitle ? next : last?.endsInTitle === false ? last : undefined;
    return titled ? { ...thing, what: { ...thing.what, keywords: titled.what.keywords } } : thing;
  });
}

/** By more than a word of its title. */
function isNamed({ what }: Thing): boolean {
  return what.topics.length + what.kinds.length > 0;
}

export function united(whats: readonly RuleWhat[]): RuleWhat {
  const all = (list: keyof RuleWhat): string[] => [...new Set(whats.flatMap((what) => what[list]))];
  return { topics: all('topics'), folders: all('folders'), kinds: all('kinds'), keywords: all('keywords') };
}
