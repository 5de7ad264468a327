// Stands where a list would, when it couldn't be read: an empty place would say that there is nothing.
import type { ReactNode } from 'react';
import { useTranslation } from '../../words/provider.tsx';
import { Button } from '../controls/button.tsx';
import './unread.css';

export function Unread({ failure, again }: { failure: string | null; again(): unknown }): ReactNode {
  const { t } = useTranslation();
  if (failure === null) return null;
  return (
    <div className="ds-unread" role="alert" data-testid="unread">
      <span>{failure}</span>
      <Button look="outline" onClick={() => void again()}>
        {t('common.retry')}
      </Button>
    </div>
  );
}
