// Whether this computer remembers what went out, so that it is found again as it was sent.
import { type ReactNode, useState } from 'react';
import type { MineHost } from '#shared/teammate/records/mine.ts';
import { useAnswer } from '../../../core/service/use-answer.ts';
import type { StepContext } from '../stack/step-context.ts';
import { SwitchRow } from '../you/setting-row.tsx';
import { labsLine } from './labs-line.ts';

export interface SentLabsRowProps extends Pick<StepContext, 't' | 'say'> {
  sent: NonNullable<MineHost['sent']>;
}

export function SentLabsRow({ t, say, sent }: SentLabsRowProps): ReactNode {
  const read = useAnswer('labs', 'sent', () => sent.state(), '');
  // Null until the switch is first used; then it holds what set() answered and goes before the
  // state that was read. A false counts too, as ?? passes over only null and undefined.
  const [changed, setChanged] = useState<boolean | null>(null);
  // No row before the first answer, so the switch never shows a position that wasn't read.
  if (!read.answer) return null;
  return (
    <SwitchRow
      title={t('teammate.labs.sent')}
      sub={labsLine(t, t('teammate.labs.sentLine'))}
      act="labs-sent"
      isOn={changed ?? read.answer.on}
      onChange={async (on) => setChanged((await sent.set({ on })).on)}
      onFailure={() => say(t('teammate.settings.saveFailed'))}
    />
  );
}
