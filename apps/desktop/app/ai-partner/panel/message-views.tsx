// The conversation of the panel, message by message.
import { Check } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '../../core/kit/controls/button.tsx';
import { AiMark } from '../../core/kit/marks/ai-mark.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { canApply, type PanelMessage } from './conversation.ts';
import { computeDiff, extractMultiEditsFromResponse, summarizeAssistantContent } from './replies.ts';

const CONTEXT = 2;

export function EmptyPanel(): ReactNode {
  const { t } = useTranslation();
  return (
    <div className="vyp-empty">
      <AiMark size={48} tone="brand" state="idle" />
      <h3>{t('ai.poweredEditing')}</h3>
      <p>{t('ai.poweredEditingDesc')}</p>
    </div>
  );
}

export function PanelMessageView(props: { message: PanelMessage; onApply(): void }): ReactNode {
  const { message, onApply } = props;
  const { t } = useTranslation();
  const { role, content, streaming, error, suggestedHtml, about, isApplied } = message;
  // A list of changes says nothing to a reader.
  const isText = content && !suggestedHtml && !streaming && !extractMultiEditsFromResponse(content);
  if (role === 'user') return <p className="vyp-user">{content}</p>;
  return (
    <article className="vyp-answer" aria-busy={streaming}>
      {streaming && !content && <TypingIndicator />}
      {isText ? (
        <MessageContent content={content} />
      ) : (
        (content || (!streaming && !error)) && <p>{summarizeAssistantContent(content, streaming)}</p>
      )}
      {error && (
        <p className="vyp-error" role="alert">
          {error}
        </p>
      )}
      {suggestedHtml && about && (
        <details open={!isApplied}>
          <summary>{t('ai.difference')}</summary>
          <Difference older={about.html} newer={suggestedHtml} />
        </details>
      )}
      {suggestedHtml && about?.blind && <p className="vyp-note">{t('ai.blind')}</p>}
      {canApply(message) && (
        <Button look="primary" testId="ai-panel-apply" onClick={onApply}>
          {t('ai.apply')}
        </Button>
      )}
      {isApplied && (
        <p className="vyp-note">
          <Check size={15} aria-hidden="true" /> {t('ai.applied')}
        </p>
      )}
    </article>
  );
}

/** Text with its line breaks, and code in boxes. */
export function MessageContent({ content }: { content: string }): ReactNode {
  if (!content) return <p className="vyp-note">...</p>;
  return content.split(/(```[\s\S]*?(?:```|$))/).map((part, at) => {
    const code = /^```([\w-]*)[^\S\n]*\n?([\s\S]*?)(?:```)?$/.exec(part);
    if (!code)
      return (
        part.trim() && (
          <p key={at} className="vyp-text">
            {part.trim()}
          </p>
        )
      );
    return (
      <figure key={at} className="vyp-code">
        {code[1] && <figcaption>{code[1]}</figcaption>}
        <pre>
          <code>{code[2]}</code>
        </pre>
      </figure>
    );
  });
}

export function TypingIndicator(): ReactNode {
  return (
    <span className="vyp-typing" aria-hidden="true">
      <i />
      <i />
      <i />
    </span>
  );
}

function Difference({ older, newer }: { older: string; newer: string }): ReactNode {
  const { t } = useTranslation();
  const lines = computeDiff(byTags(older), byTags(newer));
  const isNear = (at: number) =>
    lines.slice(Math.max(0, at - CONTEXT), at + CONTEXT + 1).some(({ type }) => type !== 'unchanged');
  return (
    <pre className="vyp-diff">
      {lines.map(({ type, content }, at) => {
        if (!isNear(at)) return null;
        const Line = type === 'added' ? 'ins' : type === 'removed' ? 'del' : 'span';
        return (
          <Line key={at} aria-label={type === 'unchanged' ? undefined : `${t(`ai.${type}`)}: ${content}`}>
            {content || ' '}
          </Line>
        );
      })}
    </pre>
  );
}

/** An element is often one long line. The ids of the editor say nothing to a reader. */
function byTags(html: string): string {
  return html
    .replace(/\sdata-(?:lumivex|veskarune|veska-rune)-[\w-]*id="[^"]*"/g, '')
    .replace(/>(?=<)/g, '>\n')
    .trim();
}
