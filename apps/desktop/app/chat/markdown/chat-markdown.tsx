// Vyr's answers and other markdown, shown as what it means. Both are hostile texts: they run nothing and fetch nothing.
import { memo, type ReactNode, useMemo, useState } from 'react';
import { BlockView } from './blocks.tsx';
import { MD_DOC_CSS } from './md-doc-css.ts';
import { withOpenMarks } from './open-marks.ts';
import { type Block, growingMarkdown, parseMarkdown } from './parse-markdown.ts';

export interface ChatMarkdownProps {
  source: string;
  /** More of it is coming. */
  streaming?: boolean;
}

/** An answer. While it grows, only its last block is read and drawn again. */
export const ChatMarkdown = memo(function ChatMarkdown({ source, streaming }: ChatMarkdownProps): ReactNode {
  const [read] = useState(() => growingMarkdown({ keepLines: true }));
  const blocks = useMemo(
    () => (streaming ? withOpenMarks(read(source)) : read(source)),
    [read, source, streaming],
  );
  return (
    <div className="cht-md" data-testid="chat-answer" data-streaming={streaming || undefined}>
      {views(blocks)}
      {streaming && <span className="cht-caret" aria-hidden="true" />}
    </div>
  );
});

/** A markdown file. */
export const MarkdownDoc = memo(function MarkdownDoc({ source }: { source: string }): ReactNode {
  const blocks = useMemo(() => parseMarkdown(source), [source]);
  return (
    <div className="lx-md" data-testid="viewer-md-rendered">
      <style>{MD_DOC_CSS}</style>
      {views(blocks)}
    </div>
  );
});

function views(blocks: readonly Block[]): ReactNode[] {
  return blocks.map((block, place) => {
    const id = `b${place}`;
    return <BlockView key={id} id={id} block={block} />;
  });
}
