// Who most likely has the file that somebody begins to ask for: the one who has sent the like of it before.
import type { TeammateAsk } from '#shared/teammate/records/asks.ts';
import type { TeammatePerson } from '#shared/teammate/records/people.ts';
import { askSimilarity, shapeOf } from './ask-shape.ts';
import { pastShape } from './past-shapes.ts';

export interface Holder {
  userId: string;
  name: string;
  avatarUrl: string | null;
  /** The ask that they have answered. */
  askText: string;
  askId: string;
  at: string;
  score: number;
}

export type HolderPerson = Pick<TeammatePerson, 'userId' | 'displayName' | 'avatarUrl' | 'isMe'>;

export interface HolderOptions {
  now?: number;
  meId?: string | undefined;
  workspaceId?: string | null | undefined;
}

const TEXT_MIN = 3;
const DAY_MS = 86_400_000;
/** What was sent so long ago says a good third less than today's. */
const RECENCY_DAYS = 90;
const FLOOR = 0.28;

/** Null where nobody is likely. */
export function likelyHolders(
  text: string,
  sent: readonly TeammateAsk[],
  people: readonly HolderPerson[],
  { now = Date.now(), meId, workspaceId }: HolderOptions = {},
): Holder | null {
  if (text.trim().length < TEXT_MIN) return null;
  const wanted = shapeOf(text, new Date(now));
  if (wanted.words.size === 0) return null;
  const others = new Map(
    people.filter(({ isMe, userId }) => !isMe && userId !== meId).map((person) => [person.userId, person]),
  );
  let likely: Holder | null = null;
  for (const ask of sent) {
    const answered = ask.targets.filter(({ status }) => status === 'sent');
    if (answered.length === 0 || (workspaceId && ask.workspaceId !== workspaceId)) continue;
    const similarity = askSimilarity(wanted, pastShape(ask));
    if (similarity <= 0) continue;
    for (const { ownerId, decidedAt } of answered) {
      const person = others.get(ownerId);
      if (!person) continue;
      const at = decidedAt ?? ask.createdAt;
      const days = Math.max(0, (now - Date.parse(at)) / DAY_MS || 0);
      const score = similarity * (0.5 + 0.5 * Math.exp(-days / RECENCY_DAYS));
      if (score < FLOOR || (likely && !isBetter({ score, at }, likely))) continue;
      const { userId, displayName: name, avatarUrl } = person;
      likely = { userId, name, avatarUrl, askText: ask.text, askId: ask.id, at, score };
    }
  }
  return likely;
}

function isBetter(one: Pick<Holder, 'score' | 'at'>, other: Holder): boolean {
  return one.score === other.score ? one.at > other.at : one.score > other.score;
}
