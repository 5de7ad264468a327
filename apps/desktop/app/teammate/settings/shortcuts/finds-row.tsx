// Whether this computer keeps which files the person found lately, for the first page of the search.
import { type ReactNode, useState } from 'react';
import type { MineHost } from '#shared/teammate/records/mine.ts';
import { useAnswer } from '../../../core/service/use-answer.ts';
import type { StepContext } from '../stack/step-context.ts';
import { SwitchRow } from '../you/setting-row.tsx';

export interface FindsRowProps extends Pick<StepContext, 't' | 'say'> {
  finds: NonNullable<MineHost['finds']>;
}

/**
 * Draws nothing until the answer has come, or when it says that this isn't available. `set` is
 * taken to be there, so whoever renders the row has to check for it, as ShortcutRows does.
 */
export function FindsRow({ t, say, finds }: FindsRowProps): ReactNode {
  const read = useAnswer('shortcuts', 'finds', () => finds.state(), '');
  // What the last switch answered. Null means not switched yet, and false is a real value, hence
  // `??` below.
  const [changed, setChanged] = useState<boolean | null>(null);
  if (!read.answer?.available) return null;
  return (
    <SwitchRow
      title={t('teammate.shortcuts.finds')}
      sub={t('teammate.shortcuts.findsLine')}
      act="keep-finds"
      isOn={changed ?? read.answer.on}
      onChange={async (on) => setChanged((await finds.set!(on)).on)}
      onFailure={() => say(t('teammate.settings.saveFailed'))}
    />
  );
}
