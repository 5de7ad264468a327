// The one place that lists what the person's computers send without asking, and where that is stopped.
import type { ReactNode } from 'react';
import { SheetFrame } from '../../settings/sheets/sheet-frame.tsx';
import { RememberStyle } from '../pieces/remember-style.tsx';
import { type WithoutAskingInputs, WithoutAskingList } from './list.tsx';
import { type SheetState, withoutAskingSheet } from './sheet-store.ts';

export function SheetBox({ t, ...props }: WithoutAskingInputs & Pick<SheetState, 'focus'>): ReactNode {
  return (
    <SheetFrame
      title={t('teammate.remember.list.title')}
      closeLabel={t('teammate.remember.list.close')}
      backLabel=""
      stepKey="list"
      dir={1}
      wide
      testId="without-asking"
      onClose={withoutAskingSheet.close}
    >
      <RememberStyle />
      <p className="ru-lede">{t('teammate.remember.list.goes')}</p>
      <WithoutAskingList t={t} {...props} />
    </SheetFrame>
  );
}
