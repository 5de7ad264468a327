// Whether chat brings people back: to chat, and to the program.
import type { ChatStats } from '#shared/service/admin/analytics/chat.ts';
import type { Measured } from '#shared/service/admin/analytics/window.ts';
import { DAY_MS } from '../../history/event-days.ts';
import type { ChatTurn } from '../../history/product-events.ts';
import type { Question } from '../measures/question.ts';
import { type Beginning, cameBack, dayNumber, daysOf, daysThere } from '../measures/returns.ts';
import { newcomersSince } from '../measures/sign-ups.ts';

/** As far back as messages are kept: who hasn't chatted since is new to it. */
const KEPT_DAYS = 180;
const WEEK_DAYS = 7;
const LAST_DAY = 30;

interface NewChatter {
  intent: string;
  /** Within a week; null while that isn't over. */
  isBack: boolean | null;
}

export interface NewChatters {
  people: NewChatter[];
  returns: Measured;
}

/** Those who have chatted for the first time in the range. */
export function newChatters(question: Question): NewChatters {
  const { history, until, since, isCounted } = question;
  const first = new Map<string, ChatTurn>();
  const back = new Set<string>();
  for (const turn of history.turns(until - KEPT_DAYS * DAY_MS)) {
    if (turn.person === null || !isCounted(turn)) continue;
    const began = first.get(turn.person);
    if (!began) first.set(turn.person, turn);
    else if (isWithinWeek(dayNumber(turn.at) - dayNumber(began.at))) back.add(turn.person);
  }
  const people = [...first].flatMap(([person, { at, intent }]) => {
    const isJudged = (dayNumber(at) + WEEK_DAYS + 1) * DAY_MS <= until;
    return at < since ? [] : { intent, isBack: isJudged ? back.has(person) : null };
  });
  return { people, returns: returnsOf(people) };
}

const isWithinWeek = (days: number): boolean => days >= 1 && days <= WEEK_DAYS;

function returnsOf(people: readonly NewChatter[]): Measured {
  const judged = people.filter(({ isBack }) => isBack !== null);
  return { eligible: judged.length, returned: judged.filter(({ isBack }) => isBack).length };
}

/** By what people came to chat for. Together they are all who are new to it. */
export function firstUses({ people }: NewChatters): ChatStats['uses']['firstUses'] {
  return [...Map.groupBy(people, ({ intent }) => intent)]
    .map(([key, those]) => ({ key, people: those.length, ...returnsOf(those) }))
    .sort((a, b) => b.people - a.people);
}

/**
 * Whether new people are there again, by whether they have chatted on the day on which they signed up: those who come often chat
 * sooner or later, so that later chats would prove nothing.
 */
export function returnsByChat(question: Question): ChatStats['returns'] {
  const first = question.since - (LAST_DAY + 1) * DAY_MS;
  const newcomers = newcomersSince(question, first);
  const there = daysThere(question, first);
  const chatting = daysOf(question.history.turns(first));
  const has = ({ person, at }: Beginning): boolean => chatting.get(person)?.has(dayNumber(at)) === true;
  const returnsOn = (people: readonly Beginning[]): ChatStats['returns']['chat'] => ({
    d1: cameBack(question, people, there, [1, 1]),
    d7: cameBack(question, people, there, [7, 7]),
    d30: cameBack(question, people, there, [30, 30]),
  });
  return {
    chat: returnsOn(newcomers.filter(has)),
    nonChat: returnsOn(newcomers.filter((one) => !has(one))),
  };
}

/** Of the new accounts, those whose people have chatted in their first week. */
export function activationByChat(question: Question): ChatStats['activation'] {
  const first = question.since - (WEEK_DAYS + 1) * DAY_MS;
  const chatting = daysOf(question.history.turns(first));
  const { eligible, returned } = cameBack(question, newcomersSince(question, first), chatting, [0, WEEK_DAYS]);
  return { eligible, chatted: returned };
}
