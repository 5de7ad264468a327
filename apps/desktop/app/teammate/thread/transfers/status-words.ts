// What a line under an ask says.
import type { TeammateAsk } from '#shared/teammate/records/asks.ts';
import { myComputer, theirComputer } from '../../summon/people/computer-names.ts';
import { firstOf } from '../people/names.ts';
import type { ThreadEnv } from '../thread-env.ts';
import { statusKey } from '../view-model/status-key.ts';
import { selfSearchedLine } from './self-take.ts';
import type { AskedRow } from './status-rows.ts';

/**
 * The first case that fits gives the text: a set of files, then what one's own computer found,
 * then the general words for the stage.
 */
export function statusWords(
  env: Pick<ThreadEnv, 't' | 'locale' | 'tm' | 'th'>,
  ask: TeammateAsk,
  row: AskedRow,
): string {
  const { t, locale, tm, th } = env;
  const { received, people, offers, device } = tm.state;
  const isSelf = ask.scope === 'self';
  // In one's own thread a missing owner stays empty and doesn't take the thread's name.
  const owner = row.ownerName || (isSelf ? '' : th.name);
  const name = firstOf(owner);
  const person = people.find(({ userId }) => userId === row.ownerId);
  const computer = isSelf ? myComputer(env) : theirComputer(person, owner, t);
  const told = { name, computer, percent: String(row.percent ?? 0) };

  // A count of 0 falls through to the other cases, as a missing set does.
  const files = row.target?.answerSet?.files;
  if (files) return capital(t('teammate.thread.answeredSet', { name, count: figure(files, locale) }), locale);
  // The line for a whole team has no target id, so it finds no copy here.
  const copy = received.find(({ target }) => target.id === row.targetId) ?? null;
  // Before a computer has answered, it hasn't looked.
  if (isSelf && copy?.target.searchedAt && row.stage !== 'arriving') {
    const found = selfSearchedLine(copy, device?.id ?? null, offers[copy.target.id]);
    // The computer that holds the file goes first; the general words stand in when its name isn't
    // known.
    const from = found.computer ?? computer;
    return capital(
      found.line === 'taking'
        ? t('teammate.thread.status.self.arriving', { computer: from })
        : t(`teammate.thread.searched.${found.line}`, { computer }),
      locale,
    );
  }
  return capital(t(statusKey(ask.scope, row), told), locale);
}

/**
 * Taking the string apart yields a whole character even where it fills two code units, and
 * `first.length` then cuts off just as many. An empty text stays empty.
 */
function capital(text: string, locale: string): string {
  const [first = ''] = text;
  return first.toLocaleUpperCase(locale) + text.slice(first.length);
}

/**
 * A malformed locale makes toLocaleString throw, and plain digits are shown instead.
 */
function figure(count: number, locale: string): string {
  try {
    return count.toLocaleString(locale);
  } catch {
    return String(count);
  }
}
