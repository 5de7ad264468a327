/*
 * Turns the range of rows in view into reads of whole pages and gathers the results by place.
 * Whenever the range moves, the effect asks for the pages it touches that weren't asked for
 * before. Pages may arrive in any order, since each row is stored under its own place.
 */
import { useEffect, useRef, useState } from 'react';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import { errCode } from '#shared/crypto/err-code.ts';
import type { MineHost } from '#shared/teammate/records/mine.ts';
import { createLogger } from '../../../../core/log/logger.ts';

const PAGE = 100;
const log = createLogger('summon');

/** The rows of a set by their places: read page by page, as they come into view. `isGone`: it has to be searched for again. */
export function useWholeRows(
  mine: MineHost,
  key: string,
  { from, to }: { from: number; to: number },
): { rows: ReadonlyMap<number, FindRow>; isGone: boolean } {
  const [rows, setRows] = useState<ReadonlyMap<number, FindRow>>(new Map());
  const [isGone, setGone] = useState(false);
  // A ref, because noting a page must not draw the list again.
  const asked = useRef(new Set<number>());
  useEffect(() => {
    // `to` is exclusive: rows 95 to 110 need pages 0 and 1, rows 0 to 100 only page 0.
    for (let page = Math.floor(from / PAGE); page * PAGE < to; page++) {
      if (asked.current.has(page)) continue;
      asked.current.add(page);
      void read(page);
    }
    async function read(page: number): Promise<void> {
      try {
        const found = await mine.allPage?.(key, 'sure', page * PAGE, PAGE);
        if (!found) return setGone(true);
        // Builds on the latest map, so two pages arriving together don't lose each other's rows.
        setRows(
          (known) => new Map([...known, ...found.rows.map((row, at) => [page * PAGE + at, row] as const)]),
        );
      } catch (error) {
        log.warn('[summon] page not read', { err: errCode(error) });
        // Lets the page be asked for again, which happens the next time the range changes, not at
        // once.
        asked.current.delete(page);
      }
    }
  }, [mine, key, from, to]);
  return { rows, isGone };
}
