// While somebody was cut off, they have moved a box that a colleague has given another colour. Both are told by one attribute of its tag,
// of which only one person's would stay.
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';

/** What gives the elements of `now` the looks of both, from its end to its start. Where both have changed the same, it is `theirs`. */
export function stylesOfBoth(base: string, mine: string, theirs: string, now: string): TextSplice[] {
  const [before, here, there] = [base, mine, theirs].map(stylesIn) as [Styles, Styles, Styles];
  const splices: TextSplice[] = [];
  for (const { 0: tag, 1: id, index } of now.matchAll(TAG)) {
    const [was, my, their] = [before, here, there].map((styles) => styles.get(id!));
    if (was === undefined || my === undefined || their === undefined) continue;
    if (my === was || their === was || my === their) continue;
    const known = Array.from(tag.matchAll(STYLE));
    const both = styleOfBoth(was, my, their);
    if (known[0]?.[1] === both) continue;
    const style = both && ` style="${both}"`;
    if (known.length === 0)
      splices.unshift({ index: index + tag.indexOf(` ${ELEMENT_ID_ATTR}=`), deleteCount: 0, insert: style });
    for (const [at, { 0: old, index: place }] of known.entries())
      splices.unshift({ index: index + place, deleteCount: old.length, insert: at === 0 ? style : '' });
  }
  return splices;
}

/** What the elements with ids say of their looks. */
type Styles = ReadonlyMap<string, string>;

const TAG = new RegExp(`<[a-z][^<>]* ${ELEMENT_ID_ATTR}="([^"]*)"[^<>]*>`, 'gi');
const STYLE = / style="([^"]*)"/g;

function stylesIn(text: string): Styles {
  return new Map(Array.from(text.matchAll(TAG), ([tag, id]) => [id!, / style="([^"]*)"/.exec(tag)?.[1] ?? '']));
}

function styleOfBoth(base: string, mine: string, theirs: string): string {
  const [before, here, both] = [base, mine, theirs].map(propertiesOf) as [Properties, Properties, Properties];
  for (const name of new Set([...before.keys(), ...here.keys()])) {
    const [was, is] = [before.get(name), here.get(name)];
    if (was === is || both.get(name) !== was) continue;
    if (is === undefined) both.delete(name);
    else both.set(name, is);
  }
  return Array.from(both.values()).join('; ') + (both.size > 0 && theirs.trimEnd().endsWith(';') ? ';' : '');
}

/** By their names, each as it is written. */
type Properties = Map<string, string>;

function propertiesOf(style: string): Properties {
  const written = style.match(/(?:&#?\w+;|\([^()]*\)|[^;])+/g) ?? [];
  return new Map(
    written.filter((one) => one.trim()).map((one) => [one.slice(0, one.indexOf(':')).trim(), one.trim()]),
  );
}
