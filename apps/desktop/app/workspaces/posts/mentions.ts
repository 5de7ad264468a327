// Mentions in the text of a post: which of them still stand there, and whom the person may mean while they type one.
import { EVERYONE, type Mention } from '#shared/service/posts.ts';
import type { WorkspaceMember } from '#shared/service/workspace-admin.ts';
import { fold } from '#shared/text/fold.ts';

const TO_EVERYONE = /(?:^|[^\w@])@(?:everyone|channel)(?!\w)/i;
const MOST_CHOICES = 6;
const QUERY_MAX = 40;

/** Those of the picked mentions that haven't been deleted again, each once. */
export function activeMentions(picked: readonly (Mention | null | undefined)[], body: string): Mention[] {
  const taken = new Map<string, Mention>();
  for (const mention of picked) {
    if (!mention?.id || taken.has(mention.id)) continue;
    const { id, label } = mention;
    if (id === EVERYONE) {
      if (TO_EVERYONE.test(body)) taken.set(id, { id, label: EVERYONE });
    } else if (label && body.includes(`@${label}`)) taken.set(id, { id, label });
  }
  return [...taken.values()];
}

export interface MentionQuery {
  /** Where its at sign stands. */
  from: number;
  /** The part of a name that follows. */
  text: string;
}

/** The mention that is being typed where the caret stands. An at sign inside a word, as in an address, begins none. */
export function mentionQueryAt(body: string, caret: number): MentionQuery | null {
  const from = caret > 0 ? body.lastIndexOf('@', caret - 1) : -1;
  if (from === -1) return null;
  const text = body.slice(from + 1, caret);
  if (text.length > QUERY_MAX || /^\s|\n/.test(text) || /[\p{L}\p{N}_]$/u.test(body.slice(0, from)))
    return null;
  return { from, text };
}

export interface MentionChoice extends Mention {
  avatarUrl?: string | null;
}

/** People whose first, last or middle name begins like this; everybody comes last. */
export function mentionChoices(text: string, members: readonly WorkspaceMember[]): MentionChoice[] {
  const wanted = fold(text);
  const people = members.filter(({ displayName }) => ` ${fold(displayName)}`.includes(` ${wanted}`));
  const isForAll = [EVERYONE, 'channel'].some((word) => word.startsWith(wanted));
  return [
    ...people
      .slice(0, MOST_CHOICES - Number(isForAll))
      .map(({ id, displayName, avatarUrl }) => ({ id, label: displayName, avatarUrl })),
    ...(isForAll ? [{ id: EVERYONE, label: EVERYONE }] : []),
  ];
}
