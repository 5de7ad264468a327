// One box of asks, read page by page: all that is still of interest, and no more.
import type { AskTeammate } from '#shared/teammate/ask-service.ts';
import type { ReceivedAsk, TeammateAsk } from '#shared/teammate/records/asks.ts';
import type { Logger } from '../../core/log/logger.ts';

export interface AskBoxes {
  sent: TeammateAsk;
  received: ReceivedAsk;
}

export const LIST_PAGE = 50;
/**
 * Bounds the loop below: with pages of 50, one listing asks for at most 20 × 50 = 1000 asks.
 */
export const LIST_MAX_PAGES = 20;
export const LIST_HORIZON_MS = 90 * 24 * 3600_000;

/** What the service is asked to tell beside the asks themselves. */
export const WITH = 'gift,people';

export async function listAll<Box extends keyof AskBoxes>(
  ask: AskTeammate,
  box: Box,
  workspaceId: string,
  log: Pick<Logger, 'debug' | 'isEnabled'>,
  deviceId?: string,
): Promise<AskBoxes[Box][]> {
  const horizon = Date.now() - LIST_HORIZON_MS;
  const asks: AskBoxes[Box][] = [];
  let before: string | undefined;
  for (let page = 0; page < LIST_MAX_PAGES; page++) {
    const query = {
      box,
      workspaceId,
      limit: LIST_PAGE,
      with: WITH,
      ...(deviceId && { deviceId }),
      ...(before && { before }),
    };
    const answer: unknown = await ask('GET /teammate/asks', {}, { query });
    // `Object()` makes null or a plain value safe to destructure. The answer may also be a bare
    // array, which has no cursor and so ends the list with this page.
    const { asks: told, nextCursor } = Object(answer) as { asks?: unknown; nextCursor?: unknown };
    const rows = (Array.isArray(answer) ? answer : Array.isArray(told) ? told : []) as AskBoxes[Box][];
    asks.push(...rows);
    before = typeof nextCursor === 'string' && nextCursor ? nextCursor : undefined;
    // An empty page ends the list even if a cursor came with it, and so the next line can count on
    // a last row.
    if (!before || !rows.length) return asks;
    // Only the last row is looked at, after its whole page was added, so this relies on newest
    // coming first and may keep some older rows. A date that can't be parsed gives NaN, which
    // compares false, and paging goes on.
    if (Date.parse(rows.at(-1)!.createdAt) < horizon) break;
  }
  if (log.isEnabled('debug')) log.debug('[teammate-list] stopped paging early', { box, rows: asks.length });
  return asks;
}
