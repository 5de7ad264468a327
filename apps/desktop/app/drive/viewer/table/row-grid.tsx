// Rows under the names of their columns. However many there are, only those in view are drawn.
import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { TableRow } from './page-cache.ts';
import { rowWindow } from './row-window.ts';
import type { TableMeta } from './table-pages.ts';
import './row-grid.css';

const ROW_PX = 32;

export interface RowGridProps {
  name: string;
  meta: TableMeta;
  /** Undefined while the row isn't here. */
  rowAt(index: number): TableRow | undefined;
  /** Hears after every drawing which rows were drawn; the last one is included. */
  onDrawn?(first: number, last: number): void;
}

export function RowGrid({ name, meta, rowAt, onDrawn }: RowGridProps): ReactNode {
  const { t, locale } = useTranslation();
  const view = useRef<HTMLDivElement>(null);
  const [{ scrollTop, viewportPx }, setView] = useState({ scrollTop: 0, viewportPx: 800 });
  const { total, header, widths, numeric } = meta;
  const { first, last, topPad, bottomPad } = rowWindow({ total, scrollTop, viewportPx, rowPx: ROW_PX });

  useLayoutEffect(() => {
    const box = view.current;
    if (!box) return;
    // The names of the columns stay above the rows.
    const measure = (): void => setView({ scrollTop: box.scrollTop, viewportPx: box.clientHeight - ROW_PX });
    measure();
    const size = new ResizeObserver(measure);
    size.observe(box);
    box.addEventListener('scroll', measure, { passive: true });
    return () => {
      size.disconnect();
      box.removeEventListener('scroll', measure);
    };
  }, []);
  useEffect(() => onDrawn?.(first, last));

  const numberPx = Math.max(48, total.toLocaleString(locale).length * 8 + 28);
  const columns = [numberPx, ...widths].map((width) => `${width}px`).join(' ');
  const drawn = Array.from({ length: last - first + 1 }, (_, at) => first + at);
  const look = { gridTemplateColumns: columns };
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls, so the keyboard must reach it.
    <section ref={view} className="fv-table" aria-label={name} tabIndex={0}>
      <table aria-rowcount={total + 1}>
        <thead>
          <tr style={look} aria-rowindex={1}>
            <th className="fv-number" aria-label={t('filesViewer.rowNumber')} />
            {header.map((text, column) => (
              <th key={column} data-numeric={numeric[column] || undefined} title={text} dir="auto">
                {text}
              </th>
            ))}
          </tr>
        </thead>
        <tbody style={{ paddingTop: topPad, paddingBottom: bottomPad }}>
          {drawn.map((index) => {
            const row = rowAt(index);
            return (
              <tr key={index} aria-rowindex={index + 2} data-waits={!row || undefined} style={look}>
                <th className="fv-number" scope="row">
                  {(index + 1).toLocaleString(locale)}
                </th>
                {header.map((_, column) => (
                  <td
                    key={column}
                    data-numeric={numeric[column] || undefined}
                    title={tipFor(row?.[column])}
                    dir="auto"
                  >
                    {row?.[column]}
                  </td>
                ))}
              </tr>
            );
          })}
        </tbody>
      </table>
    </section>
  );
}

/** A long cell may be cut off, and is read in its tip. */
function tipFor(cell = ''): string | undefined {
  return cell.length > 16 ? cell : undefined;
}
