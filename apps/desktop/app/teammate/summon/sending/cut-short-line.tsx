// Files that were still to be sent when the window was closed. They go only if the person still wants it.
import { type ReactNode, useState } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { useAction } from '../../../core/service/use-action.ts';
import { useAnswer } from '../../../core/service/use-answer.ts';
import { session } from '../../../core/session/session.ts';
import { useStore } from '../../../core/store.ts';
import type { JournalSet } from '../../model/stores/send-journal.ts';
import { type Recipient, recipientsFrom } from '../people/recipients.ts';
import { forgetCutShort, sendsCutShort } from './cut-short.ts';
import type { UnsentLineProps } from './unsent-line.tsx';

/** One recipient at a time; nothing, as long as there is none for somebody who is known. */
export function CutShortLine({ t, host: { mine }, d, sends }: UnsentLineProps): ReactNode {
  const owner = useStore(session).user?.id;
  const left = useAnswer('sends cut short', owner, () => sendsCutShort(owner!, mine), '');
  /** The one of which the person has heard that it may be private. */
  const [warned, setWarned] = useState('');
  const recipients = recipientsFrom(d, String);
  // Each set was noted for a single recipient, hence `to[0]`. A set whose recipient isn't among
  // the known ones is passed over but stays in the journal.
  const found = left.answer?.flatMap((set) => {
    const to = recipients.find(({ key }) => key === set.to[0]);
    return to ? [{ set, to }] : [];
  });
  const settle = useAction(
    'settle send cut short',
    async (set: JournalSet, to: Recipient | null) => {
      // The journal keeps refs and no names, so every file goes under the same general words.
      const rows = set.left.map((ref) => ({ ref, name: t('teammate.w3.send.cutShortFile') }));
      // The warning counts only for the set it was given for; the next one has to earn its own.
      const isConfirmed = set.confirmedAll || warned === set.id;
      // Without a recipient the person leaves the files: nothing is sent, both checks below let it
      // through, and the set is forgotten.
      const outcome = to && (await sends.send(rows, [to], to.name, isConfirmed));
      // The set stays in the journal. The next press finds its id in `warned` and sends it as
      // confirmed.
      if (outcome?.needsConfirm) return setWarned(set.id);
      // Throwing skips the forgetting below, so files that reached nobody are still offered.
      if (outcome?.reached.length === 0) throw new Error('[send] not taken');
      // Before the sets are read again, or this one would come back.
      forgetCutShort(set);
      await left.again();
    },
    t('teammate.w3.send.unsentFailed'),
    { inNotice: true },
  );
  // Once a set is settled, the new answer brings the next one to the front.
  const [next] = found ?? [];
  if (!next) return null;
  const { set, to } = next;
  const count = set.left.length;
  const words = t(count === 1 ? 'teammate.w3.send.cutShort_one' : 'teammate.w3.send.cutShort', {
    count,
    name: to.name,
  });
  const isWarned = warned === set.id;
  const now = count === 1 ? 'teammate.w3.send.unsentAgain' : 'teammate.w3.send.cutShortAgain';
  // After the warning the same button sends in spite of it, so its words must say so.
  const again = isWarned ? 'teammate.w3.send.cutShortAnyway' : now;
  return (
    <>
      <p data-testid="summon-cut-short">{isWarned ? t('teammate.w3.send.cutShortPrivate') : words}</p>
      <Button look="outline" disabled={settle.isBusy} onClick={() => void settle.run(set, null)}>
        {t(count === 1 ? 'teammate.w3.send.unsentLeave' : 'teammate.w3.send.cutShortLeave')}
      </Button>
      <Button look="outline" busy={settle.isBusy} onClick={() => void settle.run(set, to)}>
        {t(again)}
      </Button>
    </>
  );
}
