// Shows what was read from markdown. Words go in as text, never as markup.
import { type CSSProperties, memo, type ReactNode } from 'react';
import { CodeBlock } from './code-block.tsx';
import './markdown.css';
import { MathRun } from './math-run.tsx';
import type { Block, Inline } from './parse-markdown.ts';

/** Drawn again only when the block is another one. */
export const BlockView = memo(function BlockView(props: { block: Block; id: string }): ReactNode {
  return block(props.block, props.id);
});

export function block(one: Block, id: string): ReactNode {
  // A depth of 0 or none gives no style at all, so a block outside of lists carries no style
  // attribute. The cast is needed because CSSProperties knows no custom properties such as
  // --depth.
  const style = one.depth ? ({ '--depth': one.depth } as CSSProperties) : undefined;
  switch (one.t) {
    case 'p':
      return (
        <p dir="auto" style={style}>
          {inlines(one.c, id)}
        </p>
      );
    // Levels move down by one and stop at six: level 1 becomes h2, while 5 and 6 both become h6.
    // The cast gives JSX one known tag to check the props against; the element drawn is the
    // computed one.
    case 'h': {
      // The screen around it has the first heading.
      const Heading = `h${Math.min(one.level + 1, 6)}` as 'h2';
      return <Heading dir="auto">{inlines(one.c, id)}</Heading>;
    }
    case 'quote':
      return (
        <blockquote dir="auto" style={style}>
          {inlines(one.c, id)}
        </blockquote>
      );
    case 'ul':
      return (
        <ul dir="auto" style={style}>
          {items(one.items, id)}
        </ul>
      );
    // The start has to be passed on, since a list that something deeper interrupts comes as
    // several blocks: the part behind the gap may begin at 2 and would otherwise count from 1
    // again.
    case 'ol':
      return (
        <ol dir="auto" start={one.start} style={style}>
          {items(one.items, id)}
        </ol>
      );
    case 'code':
      return inLists(<CodeBlock lang={one.lang} code={one.v} />, style);
    case 'math':
      return inLists(<MathRun tex={one.tex} display />, style);
    case 'table':
      return <Table rows={one.rows} id={id} style={style} />;
    case 'hr':
      return <hr style={style} />;
    default:
      return null;
  }
}

/**
 * Ids are built from places, so that keys stay the same while a text grows at its end: the second
 * run inside the third run of b0 is b0-2-1. Plain text goes back as a bare string, which needs no
 * key and which React escapes.
 */
export function inlines(runs: readonly Inline[], parent: string): ReactNode[] {
  return runs.map((run, place) => {
    const id = `${parent}-${place}`;
    switch (run.t) {
      case 'text':
        return run.v;
      case 'br':
        return <br key={id} />;
      case 'code':
        return <code key={id}>{run.v}</code>;
      case 'strong':
        return <strong key={id}>{inlines(run.c, id)}</strong>;
      case 'em':
        return <em key={id}>{inlines(run.c, id)}</em>;
      case 'link':
        return (
          <a key={id} href={run.href} title={run.href} target="_blank" rel="noopener noreferrer">
            {inlines(run.c, id)}
          </a>
        );
      case 'math':
        return <MathRun key={id} tex={run.tex} display={run.display} />;
      default:
        return null;
    }
  });
}

function items(list: readonly Inline[][], id: string): ReactNode[] {
  return list.map((item, place) => <li key={`${id}-${place}`}>{inlines(item, `${id}-${place}`)}</li>);
}

/**
 * CodeBlock and MathRun take no style, so a div around them carries the depth. Without a depth
 * there is no extra element.
 */
function inLists(content: ReactNode, style: CSSProperties | undefined): ReactNode {
  return style ? <div style={style}>{content}</div> : content;
}

interface TableProps {
  rows: readonly Inline[][][];
  id: string;
  style: CSSProperties | undefined;
}

/**
 * The first row is the head, and without any rows an empty head is drawn instead of failing on
 * undefined. Keys of body rows count from 1, because 0 belongs to the head: the second cell of the
 * first body row in b2 is b2-1-1.
 */
function Table({ rows: [head = [], ...rows], id, style }: TableProps): ReactNode {
  return (
    <div className="cht-table" dir="auto" style={style}>
      <table>
        <thead>
          <tr>
            {head.map((cell, column) => (
              <th key={`${id}-0-${column}`} scope="col">
                {inlines(cell, `${id}-0-${column}`)}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {rows.map((row, place) => (
            <tr key={`${id}-${place + 1}`}>
              {row.map((cell, column) => (
                <td key={`${id}-${place + 1}-${column}`}>{inlines(cell, `${id}-${place + 1}-${column}`)}</td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  );
}
