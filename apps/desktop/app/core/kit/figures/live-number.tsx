// A figure that counts up when it first shows and bumps when it rises.

import { type CSSProperties, type ReactNode, useRef } from 'react';
import { formatCountable, formatNumber, parseCountable } from '../../words/figures.ts';
import { useTranslation } from '../../words/provider.tsx';
import { useCountUp } from '../movement/count-up.ts';
import './figures.css';

export interface LiveNumberProps {
  /** A number, or a text such as "$1,200" or "40%". Any other text is shown as it is. */
  value: number | string;
  format?(shown: number): string;
  className?: string;
  decimals?: number;
  delayMs?: number;
  testId?: string;
  style?: CSSProperties;
}

export function LiveNumber({ value, format, className = 'ds-num', ...more }: LiveNumberProps): ReactNode {
  const { locale } = useTranslation();
  const element = useRef<HTMLSpanElement>(null);
  const figure = typeof value === 'string' ? parseCountable(value) : undefined;
  const target = typeof value === 'number' ? value : (figure?.value ?? 0);
  const decimals = figure?.decimals ?? more.decimals;
  const { value: shown, bumped } = useCountUp(target, { decimals, delayMs: more.delayMs, ref: element });

  const text = figure
    ? formatCountable(figure, shown)
    : typeof value === 'string'
      ? value
      : (format ?? ((count: number) => formatNumber(count, locale)))(shown);
  return (
    <span
      key={bumped}
      ref={element}
      className={bumped > 0 ? `${className} ds-bumped` : className}
      data-testid={more.testId}
      data-value={String(value)}
      style={more.style}
    >
      {text}
    </span>
  );
}
