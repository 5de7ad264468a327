// A file that was still held when the program ended. It has gone to nobody, and goes only if the person still wants it.
import { type ReactNode, useState } from 'react';
import type { UnsentFile } from '#shared/teammate/records/own-sends.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { useAction } from '../../../core/service/use-action.ts';
import { useAnswer } from '../../../core/service/use-answer.ts';
import type { Translate } from '../../../core/words/translate.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import type { PeopleDirectory } from '../people/directory.ts';
import { type Recipient, recipientsFrom } from '../people/recipients.ts';
import { recipientKey } from './cut-short.ts';
import type { SealedSends } from './flow/use-sealed-sends.ts';

export interface UnsentLineProps {
  t: Translate;
  host: TeammateHost;
  d: PeopleDirectory;
  sends: SealedSends;
}

/** One at a time; nothing, as long as there is none for somebody who is known. */
export function UnsentLine({ t, host: { mine }, d, sends }: UnsentLineProps): ReactNode {
  const unsent = useAnswer('unsent files', mine?.unsent ? 'left' : null, () => mine!.unsent!.list(), '');
  /** The one of which the person has heard that it may be private. */
  const [warned, setWarned] = useState('');
  const recipients = recipientsFrom(d, String);
  const found = unsent.answer?.flatMap((file) => {
    const to = recipients.find(({ key }) => key === recipientKey(file.to));
    return to ? [{ file, to }] : [];
  });
  const settle = useAction(
    'settle unsent file',
    async (file: UnsentFile, to: Recipient | null) => {
      const { ref, name, clientRequestId } = file;
      const isConfirmed = file.confirmed || warned === clientRequestId;
      const outcome = to && (await sends.send([{ ref, name }], [to], to.name, isConfirmed));
      if (outcome?.needsConfirm) return setWarned(clientRequestId);
      if (outcome?.reached.length === 0) throw new Error('[send] not taken');
      await mine!.unsent!.drop(clientRequestId);
      await unsent.again();
    },
    t('teammate.w3.send.unsentFailed'),
    { inNotice: true },
  );
  const [next] = found ?? [];
  if (!next) return null;
  const { file, to } = next;
  const isWarned = warned === file.clientRequestId;
  const words = t('teammate.w3.send.unsent', { file: file.name, name: to.name });
  return (
    <>
      <p data-testid="summon-unsent">{isWarned ? t('teammate.w3.send.cutShortPrivate') : words}</p>
      <Button look="outline" disabled={settle.isBusy} onClick={() => void settle.run(file, null)}>
        {t('teammate.w3.send.unsentLeave')}
      </Button>
      <Button look="outline" busy={settle.isBusy} onClick={() => void settle.run(file, to)}>
        {t(isWarned ? 'teammate.w3.send.cutShortAnyway' : 'teammate.w3.send.unsentAgain')}
      </Button>
    </>
  );
}
