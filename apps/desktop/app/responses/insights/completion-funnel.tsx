// The completion funnel, and its sign.
import type { ReactNode } from 'react';
import { formatNumber } from '../../core/words/figures.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { type FunnelStage, funnelBars } from './funnel.ts';
import './insights.css';

/**
 * funnelBars works out width and step, both shown as percentages; a null step leaves its place
 * empty. Labels serve as keys and so must differ. The bars start one after another, at 160, 250
 * and 340 ms for the first three.
 */
export function CompletionFunnel({ stages }: { stages: readonly FunnelStage[] }): ReactNode {
  const { locale } = useTranslation();
  return (
    <ol className="in-funnel">
      {funnelBars(stages).map(({ label, value, width, step }, at) => (
        <li key={label}>
          <span dir="auto">{label}</span>
          <b>{formatNumber(value, locale)}</b>
          <small>{step !== null && `${formatNumber(step, locale)}%`}</small>
          <i aria-hidden="true">
            <i style={{ width: `${width}%`, animationDelay: `${160 + 90 * at}ms` }} />
          </i>
        </li>
      ))}
    </ol>
  );
}

/**
 * Takes the colour of the text around it and is hidden from screen readers, so the words must
 * stand beside it.
 */
export function FunnelIcon({ size = 18 }: { size?: number }): ReactNode {
  return (
    <svg width={size} height={size} viewBox="0 0 24 24" fill="none" aria-hidden="true">
      <path d="M3 5h18l-7 8v6l-4 2v-8z" stroke="currentColor" strokeWidth="1.8" strokeLinejoin="round" />
    </svg>
  );
}
