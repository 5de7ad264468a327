// The pieces that a quiz's report is made of. A score's colour tells how it stands against the pass mark.
import { ChevronDown } from 'lucide-react';
import { type CSSProperties, type ReactNode, useId, useState } from 'react';
import { FigureRow } from '../../core/kit/figures/figure-row.tsx';
import { StatusPill } from '../../core/kit/figures/status-pill.tsx';
import { formatNumber } from '../../core/words/figures.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { bandLabel, histogramPlan } from './histogram.ts';
import type { KpiItem } from './kpis.ts';
import type { Tone } from './tones.ts';
import './report-kit.css';

const FIRST_COUNT_MS = 200;
const NEXT_COUNT_MS = 60;

export function KpiStrip({ items }: { items: readonly KpiItem[] }): ReactNode {
  const figures = items.map(({ k, v, s }, at) => ({
    label: k,
    value: v,
    note: s,
    delayMs: FIRST_COUNT_MS + NEXT_COUNT_MS * at,
  }));
  return <FigureRow look="grid" figures={figures} />;
}

/** The least that is drawn of a band with anybody in it. */
const LEAST_HEIGHT = 4;

export function ScoreHistogram({ bands }: { bands: unknown }): ReactNode {
  const { t, locale } = useTranslation();
  const [hovered, setHovered] = useState<number | null>(null);
  const columns = histogramPlan(bands);
  const told = columns.map(({ band, count }) => `${band} ${count}`).join(', ');
  return (
    <div
      className="rk-histogram"
      role="img"
      aria-label={`${t('publish.assessScoreDist')}: ${told}`}
      onPointerLeave={() => setHovered(null)}
    >
      {columns.map(({ band, count, heightPct, sharePct, tone }, at) => (
        <div
          key={band}
          className="rk-column"
          data-tone={tone}
          data-empty={count === 0 || undefined}
          data-hovered={hovered === at || undefined}
          style={{ '--i': at } as CSSProperties}
          onPointerEnter={() => setHovered(at)}
        >
          {hovered === at && (
            <span className="rk-tip">
              {band} · {sharePct}%
            </span>
          )}
          {count > 0 && <span className="rk-count">{formatNumber(count, locale)}</span>}
          <span
            className="rk-rise"
            style={{ '--share': count > 0 ? Math.max(heightPct, LEAST_HEIGHT) : 0 } as CSSProperties}
          />
          <span className="rk-band" title={band}>
            {bandLabel(band)}
          </span>
        </div>
      ))}
    </div>
  );
}

const LEAST_WIDTH = 1.5;
const LAST_STAGGER = 14;

export interface BarRowProps {
  label: ReactNode;
  pct: number | null | undefined;
  tone: Tone;
  value: ReactNode;
  /** Its place among its neighbours. */
  i: number;
}

export function BarRow({ label, pct, tone, value, i }: BarRowProps): ReactNode {
  const share = typeof pct === 'number' && Number.isFinite(pct) ? Math.min(100, Math.max(0, pct)) : 0;
  return (
    <div className="rk-bar" data-tone={tone}>
      <span className="rk-bar-label" dir="auto" title={typeof label === 'string' ? label : undefined}>
        {label}
      </span>
      <span className="rk-track" aria-hidden="true">
        <span
          style={
            { width: `${Math.max(LEAST_WIDTH, share)}%`, '--i': Math.min(i, LAST_STAGGER) } as CSSProperties
          }
        />
      </span>
      <span className="rk-bar-value">{value}</span>
    </div>
  );
}

export function ResultChip({ passed }: { passed: boolean | null | undefined }): ReactNode {
  const { t } = useTranslation();
  if (passed === null || passed === undefined) return <span className="rk-none">—</span>;
  return (
    <StatusPill tone={passed ? 'good' : 'danger'}>
      {passed ? t('publish.assessPassed') : t('publish.assessFailed')}
    </StatusPill>
  );
}

export interface ReportSectionProps {
  title: string;
  sub?: ReactNode;
  badge?: ReactNode;
  /** At the end of the head. */
  right?: ReactNode;
  children?: ReactNode;
}

export function ReportSection({ title, sub, badge, right, children }: ReportSectionProps): ReactNode {
  const [isOpen, setOpen] = useState(true);
  const [isToggled, setToggled] = useState(false);
  const body = useId();
  const toggle = () => {
    setOpen(!isOpen);
    setToggled(true);
  };
  return (
    <section className="rk-section">
      <header>
        <h2>
          <button type="button" aria-expanded={isOpen} aria-controls={body} onClick={toggle}>
            <ChevronDown size={18} aria-hidden="true" />
            <span>{title}</span>
            {sub && <small>{sub}</small>}
          </button>
        </h2>
        {badge}
        {right && <div className="rk-right">{right}</div>}
      </header>
      <div id={body} className="rk-body" data-toggled={isToggled || undefined} hidden={!isOpen}>
        {children}
      </div>
    </section>
  );
}

export interface ReportBlockProps {
  title?: string;
  meta?: ReactNode;
  right?: ReactNode;
  children?: ReactNode;
}

export function ReportBlock({ title, meta, right, children }: ReportBlockProps): ReactNode {
  return (
    <div className="rk-block">
      {(title || right) && (
        <div className="rk-block-head">
          <h3>{title}</h3>
          {meta && <span className="rk-meta">{meta}</span>}
          {right && <div className="rk-right">{right}</div>}
        </div>
      )}
      {children}
    </div>
  );
}
