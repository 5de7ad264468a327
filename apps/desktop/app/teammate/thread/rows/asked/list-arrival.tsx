// Of a list that was asked for: how much of it has come, and what is missing.
import { type ReactNode, useMemo } from 'react';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import type { Translate } from '../../../../core/words/translate.ts';
import { useLabs } from '../../../settings/labs/labs-flags.ts';
import { listArrival } from '../../composer/list-ask.ts';

export interface ListArrivalProps {
  t: Translate;
  askText: string;
  entries: readonly Pick<ReceivedFile, 'role'>[];
}

export function ListArrival({ t, askText, entries }: ListArrivalProps): ReactNode {
  const isOn = useLabs('askList');
  const roles = entries.map(({ role = '' }) => role).join('\n');
  // biome-ignore lint/correctness/useExhaustiveDependencies: only the roles count.
  const arrival = useMemo(
    () => (isOn ? listArrival(askText, entries, new Date()) : null),
    [isOn, askText, roles],
  );
  if (!arrival?.missing.length) return null;
  const { lines, missing } = arrival;
  return (
    <p className="tt-quiet">
      <strong>
        {t('teammate.asklist.progress', { got: lines.length - missing.length, count: lines.length })}
      </strong>
      {' · '}
      {t('teammate.asklist.missing', { docs: missing.join(', ') })}
    </p>
  );
}
