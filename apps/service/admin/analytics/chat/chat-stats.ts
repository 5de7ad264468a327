// How people chat with Vyr: who does, what comes of it, whether they come back, and what it costs.
import type { ChatStats, ShareRow } from '#shared/service/admin/analytics/chat.ts';
import { DAY_MS } from '../../history/event-days.ts';
import type { ChatTurn } from '../../history/product-events.ts';
import { chatBuildsIn, outcomeOf } from '../measures/chat-builds.ts';
import { byCountry, byDay, inPeriodBefore, inRange, peopleOf, tally } from '../measures/counted.ts';
import { dollarsOf, microsOf } from '../measures/money.ts';
import type { Question } from '../measures/question.ts';
import { dateOf, weekOf, weeksBetween } from '../measures/weeks.ts';
import { hoursOf, windowOf } from '../measures/window.ts';
import { activationByChat, firstUses, newChatters, returnsByChat } from './chat-returns.ts';
import { intentUses } from './intent-uses.ts';

const MONTH_DAYS = 30;
const HOUR_MS = 3600_000;

export function chatStats(question: Question): ChatStats {
  const { until, window } = question;
  const turns = inRange(question, question.history.turns);
  // Looks back over its own 180 days, whatever the range, to know who is new. It is worked out
  // once for both the headline and the first uses.
  const newcomers = newChatters(question);
  const builds = chatBuildsIn(question);
  // Takes several outcomes at once: 'file' and 'picture' together give `withFile`, so a picture
  // counts there and in `withPicture`. A null stands for a turn that failed.
  const count = (...made: ChatTurn['made'][]): number =>
    turns.filter((turn) => made.includes(turn.made)).length;
  // Counts people, not turns: somebody with three matching turns adds one to a stage of the
  // funnel.
  const people = (is: (turn: ChatTurn) => boolean): number => peopleOf(turns.filter(is)).size;
  /** A page that was only begun is nothing yet. */
  const built = new Set(
    builds.runs.flatMap((run) => (outcomeOf(run, until) === 'completed' ? `turn-${run.id}` : [])),
  );
  const chatters = peopleOf(turns).size;
  const costUsd = costOf(turns);
  return {
    window,
    // No switch of this service turns it off.
    feature: { enabled: true },
    headline: {
      current: { chatters, turns: turns.length, costUsd },
      previous: { chatters: peopleOf(inPeriodBefore(question, question.history.turns)).size },
      backToChat7: newcomers.returns,
      ...habitsOf(question),
    },
    returns: returnsByChat(question),
    usage: {
      turns: turns.length,
      // Each message has one, if only that it failed.
      answers: turns.length,
      failed: count(null),
      withPage: builds.runs.length,
      withFile: count('file', 'picture'),
      withPicture: count('picture'),
      funnel: {
        chatted: chatters,
        gotSomething: people((turn) => hasFile(turn) || built.has(turn.id)),
        opened: people((turn) => isOver(turn.openedAt, until)),
        saved: people((turn) => isOver(turn.savedAt, until)),
      },
    },
    uses: {
      intents: intentUses(turns),
      weekly: weeklyIntents(question, turns),
      firstUses: firstUses(newcomers),
      surfaces: sharesOf(turns, ({ surface }) => surface),
      attachments: sharesOf(turns, ({ attachment }) => attachment),
    },
    daily: byDay(question, turns).map(({ day, events }) => ({
      day,
      chatters: peopleOf(events).size,
      turns: events.length,
    })),
    hourly: hourly(question),
    byCountry: byCountry(inRange(question.anywhere, question.history.turns), (those) => ({
      chatters: peopleOf(those).size,
      turns: those.length,
      kept: peopleOf(those.filter((turn) => isOver(turn.openedAt, until) || isOver(turn.savedAt, until))).size,
      costUsd: costOf(those),
    })),
    activation: activationByChat(question),
    createFlow: { runs: builds.runs.length, completed: builds.completed },
    burn: { costUsd },
  };
}

const hasFile = ({ made }: ChatTurn): boolean => made === 'file' || made === 'picture';

/**
 * A turn may carry a time that is still to come, seen from `now`; that counts as not done yet,
 * just like null.
 */
const isOver = (time: number | null, now: number): boolean => time !== null && time <= now;

/**
 * The turns are added in the small unit and turned into dollars once at the end, so that rounding
 * errors of fractions don't pile up.
 */
const costOf = (turns: readonly ChatTurn[]): number =>
  dollarsOf(turns.reduce((sum, turn) => sum + microsOf(turn.costUsd), 0));

/** Whatever the range is, these are of the last week and the last month. Today counts for as much of it as is over. */
function habitsOf(
  question: Question,
): Pick<ChatStats['headline'], 'chatters' | 'projectedMonthUsd' | 'stickiness'> {
  const { history, until } = question;
  // The week and the month are worked out alike. The cast tells the compiler that two entries go
  // in and two come out.
  const [week, month] = [7, MONTH_DAYS].map((days) => {
    // Just the range is replaced; whose turns count stays as the question has it.
    const span = { ...question, ...windowOf(days, until) };
    // `days` may be a fraction: a span that began 6 days and 12 hours ago has 6.5.
    return { span, turns: inRange(span, history.turns), days: (until - span.since) / DAY_MS };
  }) as [Habit, Habit];
  const inMonth = peopleOf(month.turns).size;
  // Whoever chats on three days counts three times here, but once in `inMonth`.
  const dayByDay = byDay(month.span, month.turns).reduce((sum, { events }) => sum + peopleOf(events).size, 0);
  // Costs of $13 in 6.5 days are $2 a day, so $60 for a month. Stickiness is the share of the
  // month's chatters who are there on a usual day: 59 over 29.5 days are 2 a day, and of 10 people
  // that is 0.2. Without chatters it is null instead of a division by zero.
  return {
    chatters: { last7d: peopleOf(week.turns).size },
    projectedMonthUsd: (costOf(week.turns) / week.days) * MONTH_DAYS,
    stickiness: inMonth > 0 ? dayByDay / month.days / inMonth : null,
  };
}
type Habit = { span: Question; turns: ChatTurn[]; days: number };

function weeklyIntents({ since, until }: Question, turns: readonly ChatTurn[]): ChatStats['uses']['weekly'] {
  const weeks = Map.groupBy(turns, ({ at }) => weekOf(at));
  // The rows follow the calendar and not the turns, so a week without chats is there too, with no
  // intents.
  return weeksBetween(since, until).map((week) => ({
    week: dateOf(week),
    intents: Object.fromEntries(tally(weeks.get(week) ?? [], ({ intent }) => intent)),
  }));
}

/** The most used first. */
function sharesOf(turns: readonly ChatTurn[], keyOf: (turn: ChatTurn) => string): ShareRow[] {
  // Somebody who has used two keys is a user of both, so the `users` of all rows can add up to
  // more than the chatters.
  return [...Map.groupBy(turns, keyOf)]
    .map(([key, those]) => ({ key, turns: those.length, users: peopleOf(those).size }))
    .sort((a, b) => b.turns - a.turns);
}

function hourly(question: Question): ChatStats['hourly'] {
  // These are the last 48 hours up to `until`, whatever range was asked for, so the turns are
  // fetched anew with this `since`.
  const { since } = hoursOf(48, question.until);
  // The key is the number of full hours since the start: a turn 90 minutes after it gets 1.
  const hours = Map.groupBy(inRange({ ...question, since }, question.history.turns), ({ at }) =>
    Math.floor((at - since) / HOUR_MS),
  );
  // Each hour gets its row, with zeros where nobody has chatted, so the series has no gaps.
  return Array.from({ length: 48 }, (_, index) => {
    const turns = hours.get(index) ?? [];
    return {
      hour: new Date(since + index * HOUR_MS).toISOString(),
      turns: turns.length,
      costUsd: costOf(turns),
      chatters: peopleOf(turns).size,
    };
  });
}
