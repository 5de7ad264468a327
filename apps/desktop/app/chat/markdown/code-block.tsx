// A piece of code with its language and a button that copies it.
import { Check, Copy } from 'lucide-react';
import { memo, type ReactNode, useEffect, useRef, useState } from 'react';
import { copyWords } from '../../core/host/copy-text.ts';
import { useTranslation } from '../../core/words/provider.tsx';

const COPIED_MS = 1600;

export const CodeBlock = memo(function CodeBlock({ lang, code }: { lang: string; code: string }): ReactNode {
  const { t } = useTranslation();
  const [isCopied, setCopied] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  // Clears the running timer when the block goes away, so that it doesn't set the state of a
  // component that is gone.
  useEffect(() => () => clearTimeout(timer.current), []);

  async function copy(): Promise<void> {
    // The timer also serves as the mark that the label is showing. Another click in that time
    // copies again but leaves the label and its end as they are. When copying fails, the label
    // doesn't change.
    if (!(await copyWords(code)) || timer.current) return;
    setCopied(true);
    timer.current = setTimeout(() => {
      // Must be emptied along with the label: a leftover id would make each later copy return
      // early, and the button would never say so again.
      timer.current = undefined;
      setCopied(false);
    }, COPIED_MS);
  }

  return (
    <div className="cht-code" data-testid="chat-code" dir="ltr">
      <div className="cht-code-head">
        <span>{lang || 'text'}</span>
        <button type="button" onClick={copy}>
          {isCopied ? <Check size={14} aria-hidden="true" /> : <Copy size={14} aria-hidden="true" />}
          {t(isCopied ? 'chat.copied' : 'chat.copyCode')}
        </button>
      </div>
      <pre>
        <code>{code}</code>
      </pre>
    </div>
  );
});
