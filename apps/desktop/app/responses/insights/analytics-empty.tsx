// Stands where a workspace has no figures yet, and says how they come about. A workspace whose own page is on the web can
// send its address around from here.
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { Button } from '../../core/kit/controls/button.tsx';
import { EmptyState } from '../../core/kit/figures/figures.tsx';
import { createLogger } from '../../core/log/logger.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { buildPublicUrl } from '../../exports/public-address.ts';

export interface AnalyticsEmptyProps {
  workspaceSlug?: string;
  homeLive: boolean;
  big?: boolean;
}

const COPIED_MS = 2000;
const log = createLogger('analytics-empty');

export function AnalyticsEmpty({ workspaceSlug, homeLive, big = false }: AnalyticsEmptyProps): ReactNode {
  const { t } = useTranslation();
  const [isCopied, setCopied] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);
  // Null unless the home page is live and the slug is known. Both the button and the body text
  // depend on it, so copy can only be started when there is an address, which is what the
  // `address!` in it relies on.
  const address = homeLive && workspaceSlug ? buildPublicUrl({ workspaceSlug }) : null;
  const copy = async (): Promise<void> => {
    // Browsers leave the clipboard out on pages that aren't a secure context. The label then stays
    // as it was, and only the log tells.
    if (!navigator.clipboard) return log.warn('clipboard unavailable');
    try {
      await navigator.clipboard.writeText(address!);
    } catch (error) {
      // Returns before setCopied, so the button never claims a copy that was refused.
      return log.warn('clipboard refused', (error as Error).name);
    }
    setCopied(true);
    // A second copy starts the two seconds afresh: after clicks at 0 and 1500 ms the label changes
    // back at about 3500, not at 2000.
    clearTimeout(timer.current);
    // setTimeout hands the false on to setCopied.
    timer.current = setTimeout(setCopied, COPIED_MS, false);
  };
  return (
    <EmptyState
      art="chart"
      big={big}
      testId="hub-analytics-empty"
      title={t('analyticsEmpty.title')}
      action={
        address && (
          <Button look="outline" testId="analytics-empty-copy" aria-live="polite" onClick={() => void copy()}>
            {t(isCopied ? 'common.copied' : 'analyticsEmpty.copyHome')}
          </Button>
        )
      }
    >
      {t(address ? 'analyticsEmpty.bodyHomeLive' : 'analyticsEmpty.body')}
    </EmptyState>
  );
}
