// What belongs together: asks of one person for one file, and sends of one file to them.
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { OfferCandidate } from '#shared/teammate/records/offers.ts';

const FOLD_WINDOW_MS = 10 * 60_000;

/** Other asks that still wait and would get the very file that was chosen for this one, oldest first. */
export function repeatAsks(
  received: readonly ReceivedAsk[],
  r: ReceivedAsk,
  file: OfferCandidate | null,
  topFileOf: (targetId: string) => OfferCandidate | null,
  now: number,
): ReceivedAsk[] {
  if (!file) return [];
  return received
    .filter(
      (ask) =>
        ask.target.id !== r.target.id &&
        isFromSame(ask, r) &&
        ask.target.status === 'OFFERED' &&
        !ask.target.sendFailed &&
        Date.parse(ask.expiresAt) > now &&
        isSameFile(topFileOf(ask.target.id), file),
    )
    .sort((a, b) => Date.parse(a.createdAt) - Date.parse(b.createdAt));
}

function isFromSame(ask: ReceivedAsk, r: ReceivedAsk): boolean {
  return (
    ask.requester.userId === r.requester.userId &&
    ask.workspaceId === r.workspaceId &&
    ask.scope === r.scope &&
    (ask.connection?.id ?? null) === (r.connection?.id ?? null)
  );
}

function isSameFile(one: OfferCandidate | null, other: OfferCandidate): boolean {
  const isSameState = !one?.sha256 || !other.sha256 || one.sha256 === other.sha256;
  return isSameState && one?.ref === other.ref && one.agentDeviceId === other.agentDeviceId;
}

export interface SentRow {
  at: number;
  file?: string | null;
  personId?: string | null;
}

/** One row for what went to one person within ten minutes; `answered` tells how often it did. */
export function foldSent<Row extends SentRow>(rows: readonly Row[]): (Row & { answered?: number })[] {
  const groups: [Row, ...Row[]][] = [];
  for (const row of rows.toSorted((a, b) => a.at - b.at)) {
    const group = groups.at(-1);
    const first = group?.[0];
    const isSame =
      first !== undefined &&
      Boolean(row.file) &&
      row.file === first.file &&
      row.personId === first.personId &&
      row.at - first.at <= FOLD_WINDOW_MS;
    if (isSame) group!.push(row);
    else groups.push([row]);
  }
  return groups.map((group) => {
    const last = group.at(-1)!;
    return group.length > 1 ? { ...last, answered: group.length } : last;
  });
}
