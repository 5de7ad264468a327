// What is done with the rows of the search: opened, shown in their folder, sent, taken back. Each is told to whoever learns
// from it, and the keyboard stays with the row.
import { type RefObject, useRef, useState } from 'react';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import { errCode } from '#shared/crypto/err-code.ts';
import { createLogger } from '../../../core/log/logger.ts';
import type { ThreadEnv } from '../../thread/thread-env.ts';
import { openFailureWords } from '../answers/open-failure.ts';
import { keepWhileAway, useKeptPresses } from '../drives/kept-presses.ts';
import type { SearchCapture } from '../learning/search-capture.ts';
import { leafOf } from './folder-leaf.ts';
import { type PickerPerson, throughNextTeam } from './picker-data.ts';
import { NEEDS_CONFIRM, type RowSends, useRowSends } from './use-row-sends.ts';
import type { SearchBox } from './use-search-box.ts';

export interface Confirming {
  ref: string;
  to: PickerPerson;
  /** Each question is a new one. */
  n: number;
  /** A letter has opened it: whoever goes on typing presses none of its buttons. */
  isByLetter: boolean;
}

export interface MineActs {
  sends: RowSends;
  confirming: Confirming | null;
  /** Of the row for which somebody is picked. */
  picking: string | null;
  /** The refs that the computer has held back once. */
  heldBack: ReadonlySet<string>;
  open(row: FindRow): Promise<void>;
  /** Shows the file in its folder, else searches for the folder's name. */
  folder(ref: string, folder: string): Promise<boolean>;
  /** Asks whoever is named, or lets the person pick somebody. */
  sendTo(row: FindRow, isByLetter?: boolean): void;
  pickPerson(ref: string, to: PickerPerson): void;
  send(row: FindRow, confirmed: boolean): Promise<void>;
  back(ref: string): void;
  undo(ref: string): Promise<void>;
  retry(ref: string): void;
  nextTeam(): void;
  /** The person knows that the file is harmless; absent where the mark can't be taken away. */
  notPrivate: ((ref: string) => void) | undefined;
  /** The person has found what they meant. */
  found(ref: string): void;
}

const log = createLogger('TeammateMine');

export function useMineActs(
  { t, host, say }: ThreadEnv,
  box: SearchBox,
  capture: SearchCapture,
  list: RefObject<HTMLElement | null>,
  onOpened: (row: FindRow) => void,
): MineActs {
  const mine = host.mine!;
  const sends = useRowSends(host);
  const [asked, setConfirming] = useState<Confirming | null>(null);
  const [picking, setPicking] = useState<string | null>(null);
  const [heldBack, setHeldBack] = useState<ReadonlySet<string>>(new Set());
  const count = useRef(0);
  const { answer } = box;
  const keepPress = useKeptPresses(answer?.drives);
  // A question whose file isn't on the screen any more is none.
  const confirming = asked && answer?.rows.some(({ ref }) => ref === asked.ref) ? asked : null;

  function noteAct(act: string, ref: string): void {
    const rank = answer?.rows.findIndex((row) => row.ref === ref) ?? -1;
    if (answer && rank >= 0) capture.act(act, answer.seq, ref, rank);
  }
  function confirm(ref: string, to: PickerPerson, isByLetter = false): void {
    setPicking(null);
    setConfirming({ ref, to, n: ++count.current, isByLetter });
  }
  function focusOn(ref: string, act: 'send' | 'undo'): void {
    requestAnimationFrame(() => {
      const row = list.current?.querySelector(`[data-ref="${CSS.escape(ref)}"]`);
      row?.querySelector<HTMLElement>(`[data-act="${act}"]`)?.focus();
    });
  }

  async function open(row: FindRow): Promise<void> {
    const { ref, name } = row;
    noteAct('open', ref);
    try {
      await mine.view(ref);
      onOpened(row);
    } catch (error) {
      log.warn('[mine-search] not opened', { code: errCode(error) });
      const waits = keepWhileAway(error, row, { t, keepPress, act: () => void open(row) });
      say(waits ?? openFailureWords(error, t, name));
    }
  }
  async function reveal(ref: string): Promise<void> {
    try {
      await mine.reveal!(ref);
    } catch (error) {
      log.warn('[mine-folder] reveal failed', { code: errCode(error) });
      const row = answer?.rows.find((one) => one.ref === ref);
      const waits = keepWhileAway(error, row, { t, keepPress, act: () => void reveal(ref) });
      say(waits ?? openFailureWords(error, t, null, t('teammate.mine.actionFailed')));
    }
  }

  return {
    sends,
    confirming,
    picking,
    heldBack,
    open,
    async folder(ref, folder) {
      if (mine.revealable && mine.reveal) {
        await reveal(ref);
        return true;
      }
      const leaf = leafOf(folder);
      if (leaf) box.setText(leaf);
      log.debug('[mine-folder] results', { len: leaf.length });
      return leaf !== '';
    },
    sendTo({ ref }, isByLetter) {
      const press = sends.byRef.get(ref);
      if (confirming || (press && press.stage !== 'sent')) return;
      if (box.person) return confirm(ref, box.person, isByLetter);
      box.wantPicker();
      setPicking(picking === ref ? null : ref);
    },
    pickPerson: (ref, to) => confirm(ref, to),
    async send(row, confirmed) {
      if (!confirming) return;
      const { ref } = row;
      setConfirming(null);
      focusOn(ref, 'undo');
      if (await sends.send(row, confirming.to, confirmed)) noteAct('send', ref);
    },
    back(ref) {
      setConfirming(null);
      setPicking(null);
      sends.clear(ref);
      focusOn(ref, 'send');
    },
    async undo(ref) {
      if (await sends.undo(ref)) noteAct('undo', ref);
      focusOn(ref, 'send');
    },
    retry(ref) {
      const press = sends.byRef.get(ref);
      if (!press) return;
      if (press.reason === NEEDS_CONFIRM) setHeldBack((now) => new Set(now).add(ref));
      sends.clear(ref);
      confirm(ref, press.to);
    },
    nextTeam: () => setConfirming((now) => now && { ...now, to: throughNextTeam(now.to) }),
    notPrivate:
      mine.unflag &&
      ((ref) => {
        setHeldBack((now) => new Set([...now].filter((one) => one !== ref)));
        mine.unflag!(ref, true).catch((error) => {
          log.warn('[mine-search] not unmarked', { code: errCode(error) });
          say(t('teammate.mine.actionFailed'));
        });
      }),
    found(ref) {
      noteAct('yes', ref);
      log.debug('[mine-find] picked');
    },
  };
}
