// The head of a programme's page: both of its links lead back to the public feed.
import { type ReactNode, useState } from 'react';
import { BrandWordmark } from '../../core/kit/marks/wordmark.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import './program-page.css';

export function ProgramPageHeader(): ReactNode {
  const { t } = useTranslation();
  const [hasIcon, setHasIcon] = useState(true);
  const back = t('support.backToFeed');
  return (
    <header className="pk-head">
      <a href="/feed" aria-label={back}>
        {hasIcon && (
          <img src="/static/icon.svg" width={28} height={28} alt="" onError={() => setHasIcon(false)} />
        )}
        <BrandWordmark accentClass="text-text-primary" />
      </a>
      <a href="/feed">{back}</a>
    </header>
  );
}
