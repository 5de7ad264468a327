// A text as it stands. Of a very long one the beginning is shown.
import type { ReactNode } from 'react';
import { leafOf } from '#shared/files/drive-path.ts';
import { extensionOf } from '#shared/files/file-kind.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { Unshowable } from '../file-problem.ts';
import { readBytes, textOf } from '../read-file.ts';
import { UnshownFile } from '../unshown-file.tsx';
import { ViewerSpinner } from '../viewer-cards.tsx';
import type { RendererProps } from './renderer-props.ts';
import { useFile } from './use-file.ts';

/**
 * Counted in bytes, so a text with many characters beyond ASCII is cut after fewer letters.
 */
const MOST_BYTES = 1_000_000;

/**
 * `data-prose` is set for names such as "notes.TXT", as case doesn't count. For others it must be
 * undefined, because React would write a false out as "false" and the attribute would still be
 * there.
 */
export function TextRenderer(props: RendererProps): ReactNode {
  const { t } = useTranslation();
  const { filePath, fileName } = props;
  const reading = useFile(filePath, 'text', readBeginning);
  if (reading.is === 'reading') return <ViewerSpinner shape="page" />;
  if (reading.is === 'failed') return <UnshownFile {...props} problem={reading.problem} />;
  const { text, isCut } = reading.content;
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls, so the keyboard must reach it.
    <section className="fv-text" aria-label={fileName} tabIndex={0}>
      <pre dir="auto" data-prose={/\.(?:txt|md|markdown)$/i.test(fileName) || undefined}>
        {text}
      </pre>
      {isCut && <p className="fv-text-end">{t('filesViewer.beginningOnly')}</p>}
    </section>
  );
}

/**
 * What is thrown here reaches `useFile`, which turns it into the problem that `UnshownFile` gets.
 * The search for a zero byte is made on the raw bytes, before they become text.
 */
async function readBeginning(path: string, signal: AbortSignal): Promise<{ text: string; isCut: boolean }> {
  const file = await readBytes(path, { signal, most: MOST_BYTES });
  // A file without an ending may hold anything.
  if (!extensionOf(leafOf(path)) && file.bytes.includes(0)) throw new Unshowable('no-preview');
  // A text of nothing but spaces and line ends counts as empty too.
  const text = textOf(file);
  if (text.trim() === '') throw new Unshowable('empty');
  return { text, isCut: file.isCut };
}
