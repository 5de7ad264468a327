// Shown when the phone program is older than the service works with. There is no way past it.
import { Smartphone } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '../../kit/controls/button.tsx';
import { translateStandalone as t } from '../../words/translate.ts';
import { NativeNotice } from './native-notice.tsx';

/** Without `onUpdate` the person updates the program by themselves. */
export function NativeUpdateRequired({ onUpdate }: { onUpdate: (() => void) | null }): ReactNode {
  return (
    <NativeNotice
      testId="native-update-required"
      icon={<Smartphone size={32} strokeWidth={1.6} />}
      title={t('nativeShell.updateTitle')}
      body={t('nativeShell.updateBody')}
      actions={
        onUpdate && (
          <Button look="primary" onClick={onUpdate} testId="native-update-button">
            {t('nativeShell.updateButton')}
          </Button>
        )
      }
    />
  );
}
