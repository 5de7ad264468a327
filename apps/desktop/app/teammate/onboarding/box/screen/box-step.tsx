// The box as a step of the first run. It covers the sheet that shows the others.
import { type ReactNode, useEffect } from 'react';
import { isRtlLocale } from '../../../../core/words/locales.ts';
import type { StepProps } from '../../steps/step-page.tsx';
import { boxMine } from './feed.ts';
import { FirstBox } from './first-box.tsx';

export function BoxStep({ env, t, context, stoodAt, end }: StepProps): ReactNode {
  const mine = boxMine(env.host.mine);
  // Nobody waits before an empty sheet.
  useEffect(() => {
    if (!mine) end();
  }, [mine, end]);
  if (!mine) return null;
  return (
    <FirstBox
      mine={mine}
      t={t}
      locale={env.locale}
      lid={stoodAt}
      rtl={isRtlLocale(env.locale)}
      canAddDevices={context.canAddDevices}
      onDone={(then) => end(then && { then })}
    />
  );
}
