// The codes of somebody's devices. When both read the same ones, nobody stands between them.
import type { ReactNode } from 'react';
import { safetyCode } from '#shared/teammate/chain/safety-code.ts';
import type { PersonDevice } from '#shared/teammate/records/people.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { Sheet } from '../../settings/sheets/sheet.tsx';
import { firstOf } from './names.ts';
import { SafetyCode } from './safety-code.tsx';

export interface SafetyCodeSheetProps {
  displayName: string;
  /**
   * The ids have to differ, as they are the keys of the rows; names may repeat.
   */
  devices: readonly PersonDevice[];
  onClose(): void;
}

/**
 * Keeps no state: each code is worked out from its device's public key at every render, so the
 * rows follow the list handed in. An empty list leaves the title and lede above no rows.
 */
export function SafetyCodeSheet({ displayName, devices, onClose }: SafetyCodeSheetProps): ReactNode {
  const { t } = useTranslation();
  // "Ann Lee" becomes "Ann" in both texts; a name of nothing but spaces is passed on unchanged.
  const name = firstOf(displayName);
  return (
    <Sheet
      title={t('teammate.thread.codes.title', { name })}
      lede={t('teammate.thread.codes.lede', { name })}
      testId="teammate-codes"
      onClose={onClose}
    >
      <dl className="tt-codes">
        {devices.map(({ id, name: device, publicKey }) => (
          <div key={id}>
            <dt>
              <bdi>{device}</bdi>
            </dt>
            <dd>
              <SafetyCode code={safetyCode(publicKey)} />
            </dd>
          </div>
        ))}
      </dl>
    </Sheet>
  );
}
