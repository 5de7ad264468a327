// Files that are still on their way when nobody shows them any more: the panel was closed, or sends something else by now.
// They can be taken back as long as they are here, and whoever sent them hears of those that don't arrive.
import type { OwnSendStatus } from '#shared/teammate/records/own-sends.ts';
import { showToast } from '../../../core/kit/notices/notices.ts';
import type { Translate } from '../../../core/words/translate.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { names } from '../results/names.ts';

export interface UnseenSends {
  /** To whom they go. */
  to: string;
  /** The names of the files, by their requests. */
  files: ReadonlyMap<string, string>;
  /** The requests that can still be taken back. */
  held: readonly string[];
}

/** Gives the function that takes what the host doesn't tell: a file that was refused from the start. */
export function followUnseen(
  host: Pick<TeammateHost, 'mine' | 'subscribe'>,
  t: Translate,
  { to: name, files, held }: UnseenSends,
): (status: OwnSendStatus) => void {
  const left = new Set(files.keys());
  const lost = new Set<string>();
  /** Those that not all of a team have got, and who hasn't. */
  const partly = new Set<string>();
  const without = new Set<string>();
  const undo = host.mine?.undo;
  const n = files.size;
  const wordsOf = (key: string, ids: ReadonlySet<string> | readonly string[], whom = name): string => {
    const [first] = ids;
    const count = [...ids].length;
    const more = { n: String(n), count: String(count), file: files.get(first!) ?? '', name: whom };
    return t(`teammate.w3.send.unseen.${key}${count === 1 ? '_one' : ''}`, more);
  };

  const notice =
    undo && held.length > 0
      ? showToast(wordsOf('held', held), {
          durationMs: HOLD_MS,
          action: {
            label: t('teammate.all.progress.undo'),
            onClick() {
              for (const id of held) void undo(id).catch(() => {});
            },
          },
        })
      : null;

  function hear({ clientRequestId: id, stage, missed = [] }: OwnSendStatus): void {
    if (!left.has(id)) return;
    // Then nothing can be taken back any more.
    if (stage !== 'holding') notice?.dismiss();
    if (stage === 'holding' || stage === 'sending') return;
    left.delete(id);
    if (stage === 'failed') lost.add(id);
    else if (missed.length > 0) {
      partly.add(id);
      for (const one of missed) without.add(one);
    }
    if (left.size > 0) return;
    off();
    if (lost.size > 0) showToast(wordsOf('lost', lost), { kind: 'error' });
    if (partly.size > 0) showToast(wordsOf('lost', partly, names(t, [...without])), { kind: 'error' });
  }
  const off = host.subscribe((event) => {
    if (event.type === 'mine-send-status') hear(event.status);
  });
  return hear;
}

/** As long as a send is held. */
const HOLD_MS = 5000;
