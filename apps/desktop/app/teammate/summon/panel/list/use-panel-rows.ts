// What the panel's list holds: names while one is typed, otherwise files; and which of them are chosen and picked.
import { useMemo } from 'react';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import type { TeammateHost } from '../../../hosts/teammate-host.ts';
import { type DriveChips, useDriveChips } from '../../drives/drive-places.ts';
import { type Picked, usePicked } from '../../menu/use-picked.ts';
import { useRecent, useStillOpening } from '../../opening/recent.ts';
import { isMyself } from '../../people/destination.ts';
import type { ResolvedName } from '../../people/name-reading.ts';
import type { SummonState } from '../../session/use-summon.ts';
import { keyOfName } from './name-rows.tsx';
import { moved, useRowChoice } from './row-choice.ts';
import { useStillWhilePressed } from './still-while-pressed.ts';

export interface PanelRows {
  /** The words go to somebody, if only to the person's own computers, where no files can be searched here. */
  asks: boolean;
  /** Nothing is typed. */
  isHome: boolean;
  /** In place of files, while a name is typed. */
  nameRows: readonly ResolvedName[];
  files: readonly FindRow[];
  /** The drives on which they lie, one of which may be picked. */
  places: DriveChips;
  /** The rows are those of the text as it stands. */
  isAnswered: boolean;
  /** The computer's program has been opening for a while. */
  isOpening: boolean;
  /** The ref of a file, or the key of a name. */
  chosen: string | null;
  choose(key: string | null): void;
  /** `isMore` picks the files on the way, too. */
  step(by: 1 | -1, isMore: boolean): void;
  picked: Picked;
  /** Another text: what was chosen and picked was for this one. */
  release(): void;
}

export const NO_ROWS: readonly FindRow[] = [];
const NO_NAMES: readonly ResolvedName[] = [];

export function usePanelRows(host: TeammateHost, summon: SummonState, isShown: boolean): PanelRows {
  const { naming, query, mine, dest, isSentShown } = summon;
  const { starting, long } = useStillOpening(host);
  const asks = !host.mine || !isMyself(dest);
  const isHome = query === '';
  const recent = useRecent(host, isShown && isHome, starting);
  const nameRows = naming?.names ?? NO_NAMES;
  const places = useDriveChips(mine?.rows ?? NO_ROWS, query);
  const found = isSentShown ? NO_ROWS : isHome ? recent : places.rows;
  const isNaming = nameRows.length > 0;
  const keys = useMemo(() => nameRows.map((name) => ({ ref: keyOfName(name) })), [nameRows]);
  // With somebody to ask, Enter asks: no file is chosen before the person goes to one.
  const asked = isNaming ? `@${naming?.partial}` : isHome || asks ? null : (mine?.q ?? '');
  const { files, list } = useStillWhilePressed({ files: found, list: asked });
  const rows = isNaming ? keys : files;
  const { ref: chosen, choose, release } = useRowChoice(rows, list);
  const picked = usePicked(files, list, chosen, choose);
  return {
    asks,
    isHome,
    nameRows,
    files,
    places,
    isAnswered: isHome || mine?.q === query,
    isOpening: long,
    chosen,
    choose,
    step(by, isMore) {
      if (isMore && !isNaming) return picked.step(by);
      picked.clear();
      choose(moved(rows, chosen, by));
    },
    picked,
    release() {
      release();
      picked.clear();
    },
  };
}
