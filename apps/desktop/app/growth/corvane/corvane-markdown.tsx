// An answer's text. It is somebody's markdown, so it runs nothing and loads nothing, and only pages of the web are links.
import { type CSSProperties, Fragment, memo, type ReactNode, useMemo, useState } from 'react';
import { withOpenMarks } from '../../chat/markdown/open-marks.ts';
import { type Block, growingMarkdown, type Inline } from '../../chat/markdown/parse-markdown.ts';
import './corvane-markdown.css';

export interface CorvaneMarkdownProps {
  /**
   * The whole text so far, not just the latest piece.
   */
  source: string;
  /** More of it is coming. */
  streaming?: boolean;
}

/** While it grows, only its last block is read and drawn again. */
export const CorvaneMarkdown = memo(function CorvaneMarkdown(props: CorvaneMarkdownProps): ReactNode {
  const { source, streaming } = props;
  // Made once for as long as the component stands. A new reader at each drawing would change
  // `read` and undo the memo below.
  const [read] = useState(() => growingMarkdown({ keepLines: true }));
  // While streaming, marks still open are closed for the eye: 'One **tw' already shows tw in bold.
  // The finished text is read as it stands.
  const blocks = useMemo(
    () => (streaming ? withOpenMarks(read(source)) : read(source)),
    [read, source, streaming],
  );
  return (
    <div className="cv-md">
      {blocks.map((block, place) => (
        <BlockView key={place} block={block} />
      ))}
      {streaming && <span className="cv-caret" aria-hidden="true" />}
    </div>
  );
});

/**
 * Memoised by the block, so one that keeps its identity isn't drawn again when text grows after
 * it.
 */
const BlockView = memo(function BlockView({ block }: { block: Block }): ReactNode {
  // Each block takes its direction from its own text. A depth of 0 or none sets no --depth at all.
  const place = { dir: 'auto', style: block.depth ? ({ '--depth': block.depth } as CSSProperties) : undefined };
  switch (block.t) {
    case 'p':
    case 'quote':
      return <p {...place}>{inlines(block.c)}</p>;
    // Every level becomes h4, so that an answer's headings stay below the h1 and h2 of the screen.
    case 'h':
      return <h4 {...place}>{inlines(block.c)}</h4>;
    case 'ul':
      return <ul {...place}>{items(block.items)}</ul>;
    case 'ol':
      return (
        <ol {...place} start={block.start}>
          {items(block.items)}
        </ol>
      );
    case 'code':
      return (
        <p {...place} className="cv-code">
          {block.v}
        </p>
      );
    // The formula is shown as its TeX source.
    case 'math':
      return (
        <p {...place}>
          <code>{block.tex}</code>
        </p>
      );
    case 'table':
      return <p {...place}>{block.rows.map(tableLine)}</p>;
    // A rule, like any kind of block not named above, leaves nothing behind.
    default:
      return null;
  }
});

/**
 * Calls itself for strong, em and link, so marks inside marks are kept. The text goes through
 * React as strings and is never taken as HTML.
 */
function inlines(runs: readonly Inline[]): ReactNode[] {
  return runs.map((run, place) => {
    switch (run.t) {
      case 'text':
        return run.v;
      case 'br':
        return <br key={place} />;
      case 'code':
        return <code key={place}>{run.v}</code>;
      case 'strong':
        return <strong key={place}>{inlines(run.c)}</strong>;
      case 'em':
        return <em key={place}>{inlines(run.c)}</em>;
      // Only http and https, in either case, become links; mailto:, javascript: and relative
      // addresses keep their words and lose the link. The new tab gets no hold on this window and
      // no referrer.
      case 'link':
        return /^https?:/i.test(run.href) ? (
          <a key={place} href={run.href} target="_blank" rel="noopener noreferrer">
            {inlines(run.c)}
          </a>
        ) : (
          <Fragment key={place}>{inlines(run.c)}</Fragment>
        );
      case 'math':
        return <code key={place}>{run.tex}</code>;
      default:
        return null;
    }
  });
}

function items(list: readonly Inline[][]): ReactNode[] {
  return list.map((item, place) => <li key={place}>{inlines(item)}</li>);
}

/**
 * Rows become lines and cells are parted by a dot: a row of 1, 2 and 3 reads '1 · 2 · 3'. There is
 * no break before the first row.
 */
function tableLine(cells: readonly Inline[][], line: number): ReactNode {
  return (
    <Fragment key={line}>
      {line > 0 && <br />}
      {cells.map((cell, column) => (
        <Fragment key={column}>
          {column > 0 && ' · '}
          {inlines(cell)}
        </Fragment>
      ))}
    </Fragment>
  );
}
