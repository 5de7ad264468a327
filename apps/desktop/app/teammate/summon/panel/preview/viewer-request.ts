// What a viewer outside of the panel is told of the files that it shows.
import type { FindRow } from '#shared/asks/records/find-row.ts';
import type { ViewerRequest } from '#shared/shell/summon-bridge.ts';
import type { AskDestination } from '../../people/destination.ts';
import type { Recipient } from '../../people/recipients.ts';
import type { SummonState } from '../../session/use-summon.ts';

export interface Viewed {
  rows: readonly FindRow[];
  /** Of the one that opens. */
  index: number;
  /** Whoever can be sent them. */
  recipients: readonly Recipient[];
  /** Out of which it opens. */
  from: Element | null;
}

export function viewerRequest(
  { rows, index, recipients, from }: Viewed,
  { text, mine, dest }: Pick<SummonState, 'text' | 'mine' | 'dest'>,
): ViewerRequest {
  const { x, y, width, height } = from?.getBoundingClientRect() ?? {};
  return {
    rows: rows.map(viewed),
    index,
    ask: text.trim(),
    seq: mine?.seq ?? null,
    recipients: recipients.map(({ key, kind, name, sub, workspaceId, people, to }) => ({
      key,
      kind,
      name,
      sub,
      workspaceId,
      people,
      to,
    })),
    preselect: preselected(dest),
    from: from ? { x: x!, y: y!, width: width!, height: height! } : null,
  };
}

function viewed(row: FindRow): ViewerRequest['rows'][number] {
  const { ref, name, folder = '', kind = '', sizeBytes = 0, modifiedAt = '', snippet = '' } = row;
  return {
    ref,
    name,
    folder,
    kind,
    sizeBytes,
    modifiedAt,
    snippet,
    sensitive: row.sensitive ?? [],
    partial: row.partial === true,
    at: row.look?.moment?.atS ?? null,
    durS: row.durS ?? null,
    said: row.av?.said?.text ?? null,
  };
}

/** As the list of recipients knows them. */
function preselected({ people, team }: AskDestination): string[] {
  return team ? [`t:${team.workspaceId}`] : people.map(({ userId }) => `p:${userId}`);
}
