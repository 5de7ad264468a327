// Reads what is typed as a sentence that sends something: what is to be searched for, to whom it goes, and by which way.
// Everything else is only shown.
import { parseSendTo } from '#shared/asks/results/send-to.ts';
import { channelOf, channelOfVerb, type SendChannel } from './channels.ts';
import {
  cleanName,
  IS_THING,
  KIND_FIRST,
  KIND_LAST,
  kindOfWord,
  LEADING_ARTICLE,
  SENTENCE_SHAPES,
} from './shapes.ts';

export interface PlanSpan {
  text: string;
  /** "plain" carries nothing. */
  k: 'plain' | 'topic' | 'kind' | 'to' | 'via';
}

interface Plan {
  /** The words to search for. */
  find: string;
  /** The sentence in pieces, in reading order. */
  spans: PlanSpan[];
  kind: string | null;
}

export interface SendPlan extends Plan {
  act: 'send';
  /** The name as it was typed. */
  to: string;
  via: SendChannel | null;
}

export interface ShowPlan extends Plan {
  act: 'show';
}

/** Longer texts are no sentences that send. */
const MOST_TYPED = 300;
const NAME_WORDS = 3;
const MYSELF = /^(?:me|myself|tôi|mình|mich|mir|uns|moi|nous|mí|nosotros|mim|mij|ons)$/iu;
const NO_NAME = /^(?:the|my|our|everyone|everybody|all)(?=\s|$)/iu;

export function compile(typed: string | null | undefined): SendPlan | ShowPlan {
  const text = (typed ?? '').replace(/\s+/g, ' ').trim();
  if (text.length > MOST_TYPED) return showPlan(text);
  for (const shape of SENTENCE_SHAPES) {
    const plan = planOf(text, shape.exec(text));
    if (plan) return plan;
  }
  return planElsewhere(text) ?? showPlan(text);
}

/** The sentences of the other languages. They name no channel. */
function planElsewhere(text: string): SendPlan | null {
  const { query, typed } = parseSendTo(text, []);
  const to = cleanName(typed ?? '');
  const { spans, kind, find } = whatSpans(query);
  if (!isName(to) || !find || !IS_THING.test(query)) return null;
  // Each stands before or behind the other, and its letters may also be a part of another word.
  for (const whatAt of [text.lastIndexOf(query), text.indexOf(query)]) {
    const behind = text.indexOf(to, whatAt + query.length);
    const nameAt = behind < 0 ? text.slice(0, whatAt).lastIndexOf(to) : behind;
    if (nameAt < 0) continue;
    const marks: Mark[] = [
      { at: whatAt, length: query.length, spans },
      { at: nameAt, length: to.length, spans: [{ text: to, k: 'to' }] },
    ];
    return { act: 'send', find, kind, to, via: null, spans: spansBetween(text, marks) };
  }
  return null;
}

function showPlan(text: string): ShowPlan {
  const { spans, kind } = whatSpans(text);
  return { act: 'show', find: text, spans, kind };
}

function planOf(text: string, match: RegExpExecArray | null): SendPlan | null {
  const { what = '', name = '', verb = '', via, by } = match?.groups ?? {};
  const to = cleanName(name);
  const { spans, kind, find } = whatSpans(what);
  if (!match || !isName(to) || !find) return null;
  const channel = via ?? by;
  const places = match.indices!.groups!;
  const nameAt = places.name![0];
  const marks: Mark[] = [
    { at: places.what![0], length: what.length, spans },
    { at: nameAt + Math.max(0, name.indexOf(to)), length: to.length, spans: [{ text: to, k: 'to' }] },
  ];
  if (channel) {
    const at = (places.via ?? places.by)![0];
    marks.push({ at, length: channel.length, spans: [{ text: channel, k: 'via' }] });
  }
  return {
    act: 'send',
    find,
    kind,
    to,
    via: (channel && channelOf(channel)) || channelOfVerb(verb),
    spans: spansBetween(text, marks),
  };
}

function isName(to: string): boolean {
  return to !== '' && to.split(' ').length <= NAME_WORDS && !MYSELF.test(to) && !NO_NAME.test(to);
}

interface Mark {
  at: number;
  length: number;
  spans: PlanSpan[];
}

function spansBetween(text: string, marks: Mark[]): PlanSpan[] {
  const plain = (words: string): PlanSpan[] => (words.trim() ? [{ text: words.trim(), k: 'plain' }] : []);
  let end = 0;
  const spans = marks
    .sort((a, b) => a.at - b.at)
    .flatMap((mark) => {
      const before = plain(text.slice(end, mark.at));
      end = mark.at + mark.length;
      return [...before, ...mark.spans];
    });
  return [...spans, ...plain(text.slice(end))];
}

/** An article, a kind of file at one end, and what it is about. */
export function whatSpans(what: string): { spans: PlanSpan[]; kind: string | null; find: string } {
  const spans: PlanSpan[] = [];
  const article = LEADING_ARTICLE.exec(what)?.[0];
  if (article) spans.push({ text: article, k: 'plain' });
  const rest = what.slice(article?.length ?? 0).trim();
  const [first] = KIND_FIRST.exec(rest) ?? [];
  const [last] = (!first && KIND_LAST.exec(rest)) || [];
  const topic = rest.slice(first?.length ?? 0, last ? -last.length : undefined).trim();
  if (first) spans.push({ text: first, k: 'kind' });
  if (topic) spans.push({ text: topic, k: 'topic' });
  if (last) spans.push({ text: last, k: 'kind' });
  const word = first ?? last;
  const find = spans.filter(({ k }) => k !== 'plain').map((span) => span.text);
  return { spans, kind: word ? kindOfWord(word) : null, find: find.join(' ') };
}
