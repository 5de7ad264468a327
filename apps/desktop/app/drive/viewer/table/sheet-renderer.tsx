// A workbook, one sheet at a time: the beginning of the sheet as the service reads it, and tabs for the others.
import { type ReactNode, useCallback, useState } from 'react';
import type { SheetPreview } from '#shared/service/conversions.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import { type FileProblem, Unshowable } from '../file-problem.ts';
import type { RendererProps } from '../renderers/renderer-props.ts';
import { useFile } from '../renderers/use-file.ts';
import { UnshownFile } from '../unshown-file.tsx';
import { ViewerCard, ViewerSpinner } from '../viewer-cards.tsx';
import { columnCount } from './column-widths.ts';
import { RowGrid } from './row-grid.tsx';
import { fetchSheetPreview, readsNoTables, SheetTooLarge } from './sheet-requests.ts';
import { type TableMeta, tableMeta } from './table-pages.ts';

export function SheetRenderer(props: RendererProps): ReactNode {
  const { t, locale } = useTranslation();
  const [sheet, setSheet] = useState(0);
  const [names, setNames] = useState<readonly string[]>([]);
  const open = useCallback(
    async (path: string) => {
      const preview = await readSheet(path, sheet);
      setNames(preview.sheets);
      return preview;
    },
    [sheet],
  );
  const reading = useFile(props.filePath, 'sheet', open);
  const shown = reading.is === 'read' ? reading.content : null;
  const counts = shown && {
    count: shown.rows.length.toLocaleString(locale),
    total: shown.total.toLocaleString(locale),
  };

  return (
    <div className="fv-table-pane">
      {reading.is === 'reading' && <ViewerSpinner shape="sheet" />}
      {reading.is === 'failed' && <UnshownFile {...props} problem={reading.problem} />}
      {shown?.rows.length === 0 && (
        <ViewerCard art="file" title={names[sheet] ?? props.fileName} lede={t('filesViewer.emptySheet')} />
      )}
      {shown && shown.rows.length > 0 && (
        <RowGrid name={names[sheet] ?? props.fileName} meta={shown.meta} rowAt={(row) => shown.rows[row]} />
      )}
      {names.length > 0 && (
        <div className="fv-table-foot">
          <nav aria-label={t('filesViewer.sheets')}>
            {names.map((name, index) => (
              <Button key={index} aria-current={index === sheet || undefined} onClick={() => setSheet(index)}>
                <bdi>{name}</bdi>
              </Button>
            ))}
          </nav>
          {counts &&
            (shown.total > shown.rows.length
              ? t('filesViewer.firstRows', counts)
              : t(shown.total === 1 ? 'filesViewer.oneRow' : 'filesViewer.rowCount', counts))}
        </div>
      )}
    </div>
  );
}

/** What the service says of a workbook that it can't read. */
const PROBLEMS: Record<string, FileProblem> = { 'HTTP 422': 'broken', 'HTTP 423': 'locked' };

async function readSheet(path: string, sheet: number): Promise<SheetPreview & { meta: TableMeta }> {
  const preview = await fetchSheetPreview(path, sheet).catch((error) => {
    if (error instanceof SheetTooLarge) throw new Unshowable('too-large');
    throw new Unshowable(readsNoTables(error) ? 'no-preview' : (PROBLEMS[error.message] ?? 'not-loaded'));
  });
  const { rows } = preview;
  const letters = Array.from({ length: columnCount([], rows) }, (_, column) => columnLetters(column));
  return { ...preview, meta: tableMeta(letters, rows, rows.length) };
}

/** From 0: A to Z, then AA. */
function columnLetters(column: number): string {
  const before = column < 26 ? '' : columnLetters(Math.floor(column / 26) - 1);
  return before + String.fromCharCode(65 + (column % 26));
}
