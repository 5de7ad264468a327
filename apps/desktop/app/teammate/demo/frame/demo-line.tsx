// Says above the demo what it is, and ends it.
import { X } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import './demo-line.css';

export function DemoLine({ onClose }: { onClose(): void }): ReactNode {
  const { t } = useTranslation();
  return (
    <div className="td-line">
      <p>{t('teammate.demo.line')}</p>
      {/* From here, Tab leads into the frame below. */}
      <Button testId="demo-close" data-takes-tab="" onClick={onClose}>
        <X size={16} aria-hidden="true" />
        {t('common.close')}
      </Button>
    </div>
  );
}
