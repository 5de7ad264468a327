// Vyr's answers and other markdown, shown as what it means. Both are hostile texts: they run nothing and fetch nothing.
import type { ReactNode } from 'react';

/** An answer, also while it is still growing. */
export function ChatMarkdown({ source, streaming }: { source: string; streaming?: boolean }): ReactNode {
  return (
    <div className="cht-md" data-testid="chat-answer">
      <p style={{ whiteSpace: 'pre-wrap' }}>{source}</p>
      {streaming && <span className="cht-caret" aria-hidden="true" />}
    </div>
  );
}

/** A markdown file. */
export function MarkdownDoc({ source }: { source: string }): ReactNode {
  return (
    <div className="lx-md" data-testid="viewer-md-rendered">
      <p style={{ whiteSpace: 'pre-wrap' }}>{source}</p>
    </div>
  );
}
