// Writes a changed text so that the words on both sides of the change keep the author's spelling: whoever types beside
// `caf&eacute;` or a bare "&" leaves those as they are.
import { markupOf } from '#shared/page/dom/one-element.ts';
import { attributeSpans } from '#shared/page/markup-tags.ts';

/** `raw` is how the text was written, `now` what it says today. New lines end as `lineEnd` says. */
export function respelled(raw: string, now: string, lineEnd = '\n'): string {
  const specials = specialsIn(raw);
  let from = 0;
  let said = 0;
  for (let next = 0; from < raw.length; ) {
    const special = specials[next]?.start === from ? specials[next++]! : null;
    const says = special?.says ?? raw[from]!;
    if (!now.startsWith(says, said)) break;
    from = special?.end ?? from + 1;
    said += says.length;
  }
  let to = raw.length;
  let end = now.length;
  for (let next = specials.length - 1; to > from; ) {
    const special = specials[next]?.end === to ? specials[next--]! : null;
    const says = special?.says ?? raw[to - 1]!;
    if (end - says.length < said || !now.endsWith(says, end)) break;
    to = special?.start ?? to - 1;
    end -= says.length;
  }
  const typed = escapedText(now.slice(said, end)).replaceAll('\n', lineEnd) + raw.slice(to);
  const open = /[<&][^\s<>&;]*$/.exec(raw.slice(0, from))?.[0];
  if (!open || !readsOtherwise(open, typed)) return raw.slice(0, from) + typed;
  return raw.slice(0, from - open.length) + escapedText(decoded(open)) + typed;
}

/**
 * A start tag that says what the element says now. Attributes that nobody changed keep the author's spelling and their
 * place: one that is changed and changed back leaves no trace.
 */
export function respelledTag(raw: string, el: Element): string {
  const nameEnd = /^<[^\s/>]+/.exec(raw)![0].length;
  const holder = document.createElement('template');
  holder.innerHTML = `<i${raw.slice(nameEnd)}`;
  const before = holder.content.firstElementChild!;
  const left = new Set(el.getAttributeNames());
  let tag = raw.slice(0, nameEnd);
  let at = nameEnd;
  for (const { name, start, end } of attributeSpans(raw, nameEnd)) {
    at = end;
    const isFirst = left.delete(name);
    if (isFirst && el.getAttribute(name) === before.getAttribute(name)) tag += raw.slice(start, end);
    else if (isFirst) tag += raw.slice(start).match(/^[\s/]*/)![0] + attributeMarkup(el, name);
  }
  for (const name of left) tag += ` ${attributeMarkup(el, name)}`;
  return tag + raw.slice(at);
}

function attributeMarkup(el: Element, name: string): string {
  const holder = document.createElement('i');
  holder.setAttribute(name, el.getAttribute(name)!);
  return markupOf(holder).slice('<i '.length, -'></i>'.length);
}

export function escapedText(text: string): string {
  return text.replace(/[&<>\u00a0\r]/g, (c) => ESCAPED[c]!);
}

/** A part of the text that says something else than it is written. */
interface Special {
  start: number;
  end: number;
  says: string;
}

/** Character references, line ends, and tags that close nothing. */
function specialsIn(raw: string): Special[] {
  return [...raw.matchAll(/&#?\w+;?|\r\n?|<\/[^>]*>/g)].map(({ 0: written, index: start }) => {
    const says = written[0] === '&' ? decoded(written) : written[0] === '\r' ? '\n' : '';
    return { start, end: start + written.length, says };
  });
}

/** Whether a bare "&" or "<" would become something else by what now follows it. */
function readsOtherwise(open: string, next: string): boolean {
  if (open[0] === '<') return /^<[a-z!/?]/i.test(open + next);
  const reference = /^&#?\w*;?/.exec(open + next)![0];
  return decoded(reference) !== decoded(open) + reference.slice(open.length);
}

function decoded(text: string): string {
  const holder = document.createElement('textarea');
  holder.innerHTML = text;
  return holder.value;
}

const ESCAPED: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '\u00a0': '&nbsp;',
  '\r': '&#13;',
};
