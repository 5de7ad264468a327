// Says above the demo what it is.
import type { ReactNode } from 'react';
import { useTranslation } from '../../../core/words/provider.tsx';
import './demo-line.css';

export function DemoLine({ children }: { children?: ReactNode }): ReactNode {
  const { t } = useTranslation();
  return (
    <div className="td-line">
      <p>{t('teammate.demo.line')}</p>
      {children}
    </div>
  );
}
