// What the figures about chat say: sentences, rows, series and tiles, all made of the service's answer.
import type { ChatStats } from '#shared/service/admin/analytics/chat.ts';
import { OTHER_COLOR, SERIES_COLORS } from '../sheet/colors.ts';
import { labelFor } from '../sheet/labels.ts';
import { fixed, fmtInt, fmtUsd, roundHalfUp } from '../sheet/numbers.ts';
import { measured, type Rate, rangeLabel, rate } from '../sheet/rates.ts';
import type { FunnelStep } from '../sheet/step-funnel.tsx';

/** What people chat for, in the AI's own words for it. */
export const INTENT_LABEL: Readonly<Record<string, string>> = {
  write: 'Writing something',
  rewrite: 'Putting words better',
  explain: 'Having something explained',
  ideas: 'Looking for ideas',
  summarize: 'Summing up',
  make_page: 'Making a page',
  translate: 'Translating',
  find_file: 'Finding a file',
  calculate: 'Working out figures',
  picture: 'Making a picture',
  help: 'Help with the program',
  small_talk: 'Small talk',
  unknown: 'Not labelled',
};

/** Of the five that are asked for most, in that order. */
export const INTENT_COLORS: readonly string[] = SERIES_COLORS.slice(0, 5);

/** Since this day the service knows whether people open what chat has made. */
export const OPENS_COUNTED_SINCE = '2026-01-05';

/**
 * Judged by the first day of the range alone, as even one uncounted day would make `opened` too
 * low for the range. Days written YYYY-MM-DD sort as text in the order of time, so nothing is
 * parsed.
 */
const areOpensCounted = ({ window }: ChatStats): boolean => window.since.slice(0, 10) >= OPENS_COUNTED_SINCE;

/** The sentence that answers whether people chat. */
export function lede({ window, feature, headline }: ChatStats): string {
  const { current, previous, backToChat7, projectedMonthUsd } = headline;
  const range = rangeLabel(window.days);
  // Both have to be 0: messages without a known person still get the full sentence with its cost.
  if (!current.chatters && !current.turns)
    return feature.enabled
      ? `Nobody has chatted in ${range}.`
      : `Chat is off here, and nobody chatted in ${range}.`;
  // Null as long as no new chatter is eligible; the part about coming back is then left out, not
  // written as 0%.
  const { pct } = measured(backToChat7);
  return [
    `${fmtInt(current.chatters)} ${current.chatters === 1 ? 'person' : 'people'} chatted in ${range}`,
    `${comparedWith(current.chatters, previous.chatters)}.`,
    pct === null ? '' : ` ${pct} of new chatters came back to chat within a week.`,
    ` Chat cost ${fmtUsd(current.costUsd)}`,
    projectedMonthUsd ? ` — ${fmtUsd(projectedMonthUsd)} a month at this week's rate.` : '.',
  ].join('');
}

function comparedWith(now: number, before: number): string {
  // Put as a negation so that undefined and NaN end here too, not just 0. Without people before,
  // there is nothing to compare with.
  if (!(before > 0)) return '';
  // Both edges count as a change: after 100 people, 103 is up and 97 is down, while 98 to 102 are
  // about as many.
  if (now >= before * 1.03) return `, up from ${fmtInt(before)}`;
  return now <= before * 0.97 ? `, down from ${fmtInt(before)}` : ', about as many as before';
}

/**
 * One line of the table that sets people who chatted on their first day beside those who didn't.
 */
export interface ReturnRow {
  key: 'd1' | 'd7' | 'd30';
  label: string;
  /** Of those who chatted, and of those who didn't. */
  chat: Rate;
  non: Rate;
  /** In whole percentage points. */
  gap: number | null;
}

/**
 * `as const` keeps the keys literal, so they can index both groups of the answer. The order here
 * is the order of the rows.
 */
const RETURNS = [
  ['d1', 'Next day'],
  ['d7', 'Day 7'],
  ['d30', 'Day 30'],
] as const;

export function returnRows({ returns }: ChatStats): ReturnRow[] {
  return RETURNS.map(([key, label]) => {
    const [chat, non] = [measured(returns.chat[key]), measured(returns.nonChat[key])];
    const isKnown = chat.value !== null && non.value !== null;
    // Taken from the unrounded rates, so it can differ from what the two shown per cents suggest:
    // 14.4% and 5.6% read as 14% and 6%, but the gap is 8.8 and becomes 9. With one side unknown
    // there is no gap, as null would otherwise count as 0.
    return { key, label, chat, non, gap: isKnown ? roundHalfUp((chat.value! - non.value!) * 100) : null };
  });
}

/** `openedAside`: how many opened something, when that isn't known for the whole range and so is no step. */
export function madeFunnel(answer: ChatStats): { steps: FunnelStep[]; openedAside: number | null } {
  const { chatted, gotSomething, opened, saved } = answer.usage.funnel;
  // A step with too low a count would look like a loss of people. Without it, `saved` follows
  // `gotSomething` directly and is compared with that.
  const isStep = areOpensCounted(answer);
  const steps = [
    { key: 'chatted', label: 'Sent a message', value: chatted },
    { key: 'got', label: 'Got a file, picture or page', value: gotSomething },
    ...(isStep ? [{ key: 'opened', label: 'Opened what it made', value: opened }] : []),
    { key: 'saved', label: 'Saved it to their files', value: saved },
  ];
  return { steps, openedAside: isStep ? null : opened };
}

/** What the answers were. */
export function turnMix({ usage }: ChatStats): { key: string; label: string; value: number; color: string }[] {
  const { answers, failed, withPage, withFile, withPicture } = usage;
  // Taken by position: the names stand for the first four series colours in their order. The cast
  // is needed because the list is typed without a length.
  const [ink, file, picture, page] = SERIES_COLORS as [string, string, string, string];
  // Pictures are not subtracted, as they are counted within the files. Of 10 answers with 1
  // failed, 2 pages and 3 files, one of them a picture, 4 are words, and the parts add up to 10
  // again. An answer counted under two heads can push this below 0, hence the floor.
  const words = Math.max(0, answers - failed - withPage - withFile);
  return [
    { key: 'plain', label: 'Answered in words', value: words, color: ink },
    { key: 'file', label: 'Made a file', value: Math.max(0, withFile - withPicture), color: file },
    { key: 'picture', label: 'Drew a picture', value: withPicture, color: picture },
    { key: 'page', label: 'Started a page build', value: withPage, color: page },
    { key: 'failed', label: 'Failed', value: failed, color: 'var(--ds-danger)' },
  ];
}

export interface IntentRow {
  key: string;
  label: string;
  turns: number;
  /** Of the messages of all. */
  share: Rate;
  /**
   * People with at least one message of this use; one person can stand in several rows.
   */
  users: number;
  /** Those whose main use it is, and of them those who came back. */
  mainPeople: number;
  /**
   * Measured against `mainPeople`, not `users`: with 20 users, 8 of them mainly here and 2 of
   * those back, it is 25%.
   */
  returning: Rate;
}

export function intentRows({ uses }: ChatStats): IntentRow[] {
  // The sum over all uses, also those without a label of their own, so the shares add up to 100%
  // but for rounding.
  const all = uses.intents.reduce((sum, { turns }) => sum + turns, 0);
  return uses.intents.map(({ key, turns, users, mainPeople, mainReturning }) => ({
    key,
    label: labelFor(INTENT_LABEL, key),
    turns,
    share: rate(turns, all),
    users,
    mainPeople,
    returning: rate(mainReturning, mainPeople),
  }));
}

export interface Series {
  key: string;
  label: string;
  color: string;
  /** One for each bucket. */
  values: number[];
}

/** The five uses that matter most, week by week, and all others together. */
export function weeklySeries({ uses }: ChatStats): Series[] {
  // Takes the first five as they come, so it leans on the service sending the most used first.
  // Nothing is sorted here.
  const top = uses.intents.slice(0, INTENT_COLORS.length).map(({ key }) => key);
  // A Map has no inherited members: a use called "constructor" that is absent from a week gives
  // undefined and then 0, where a plain object would give a function.
  const weeks = uses.weekly.map(({ intents }) => new Map(Object.entries(intents)));
  // The colour goes by rank, not by use, so the same use can change colour when the range changes.
  // A week without the use gives 0, which keeps the values in step with the weeks.
  const series = top.map((key, rank) => ({
    key,
    label: labelFor(INTENT_LABEL, key),
    color: INTENT_COLORS[rank]!,
    values: weeks.map((week) => week.get(key) ?? 0),
  }));
  // Adds up whatever a week holds outside the top five, also a use missing from `uses.intents`, so
  // that the stack reaches the week's full count.
  const rest = weeks.map((week) =>
    [...week].reduce((sum, [key, turns]) => (top.includes(key) ? sum : sum + turns), 0),
  );
  // With five uses or fewer this is usually all zeros, and an empty entry would only fill the
  // legend.
  if (!rest.some((turns) => turns > 0)) return series;
  return [...series, { key: 'rest', label: 'Everything else', color: OTHER_COLOR, values: rest }];
}

/**
 * Texts ready to be drawn: `value` is already formatted, with a dash where there is no figure, and
 * `what` says what it was measured on.
 */
export interface ScoreTile {
  key: string;
  label: string;
  value: string;
  what: string;
}

const NOT_MEASURED = 'not measured by this server';

export function scorecard(answer: ChatStats): ScoreTile[] {
  const { window, headline, usage, daily, activation, createFlow, burn } = answer;
  const { chatted, opened, saved } = usage.funnel;
  // The larger count, not the sum, as one person can both open and save: 30 and 9 give 30, not 39.
  // Before opens were counted, `saved` stands alone.
  const kept = areOpensCounted(answer) ? Math.max(opened, saved) : saved;
  // `&&` passes a missing part on, which gives a dash and NOT_MEASURED. A part that is there but
  // has nobody eligible also gives a dash, but keeps its own text.
  const activated = activation && rate(activation.chatted, activation.eligible);
  const built = createFlow && rate(createFlow.completed, createFlow.runs);
  // Somebody who chats on three days counts three times here. That is what makes depth a figure
  // for a day and not for the range.
  const chatterDays = daily.reduce((sum, { chatters }) => sum + chatters, 0);
  const turns = daily.reduce((sum, day) => sum + day.turns, 0);
  const { stickiness } = headline;
  return [
    {
      key: 'reach',
      label: 'Weekly chatters',
      value: fmtInt(headline.chatters.last7d),
      what: 'people who sent a message in the last 7 days',
    },
    {
      key: 'activation',
      label: 'Activation',
      value: activated?.pct ?? '—',
      what: activated ? `of new signups chatted in their first week (${activated.kOfN})` : NOT_MEASURED,
    },
    {
      key: 'value',
      label: 'Kept something',
      value: rate(kept, chatted).pct ?? '—',
      what: `of chatters opened or saved something chat made (${rate(kept, chatted).kOfN})`,
    },
    {
      key: 'depth',
      label: 'Depth',
      value: chatterDays > 0 ? fixed(turns / chatterDays, 1) : '—',
      what: 'messages per chatter on a day they chat',
    },
    {
      key: 'habit',
      label: 'Stickiness',
      value: stickiness === null ? '—' : `${roundHalfUp(stickiness * 100)}%`,
      what: 'average day ÷ last 30 days of chatters',
    },
    {
      key: 'build',
      label: 'Builds finished',
      value: built?.pct ?? '—',
      what: built ? `of the create flows chat started ended with the thing made (${built.kOfN})` : NOT_MEASURED,
    },
    {
      key: 'unit',
      label: 'Cost per message',
      value: usage.turns > 0 ? fmtUsd(burn.costUsd / usage.turns) : '—',
      what: `all chat spend ÷ messages in ${rangeLabel(window.days)}`,
    },
  ];
}
