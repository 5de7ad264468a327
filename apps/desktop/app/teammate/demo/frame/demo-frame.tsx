// The demo over the teammate's screen. It has an origin of its own: here, only the line above it is the app's, and closes it
// whatever it does.
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { useDialogA11y } from '../../../core/kit/dialogs/dialog-a11y.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { LayerProps } from '../../thread/extensions/extension.ts';
import { Loading } from '../../thread/screen/state-message.tsx';
import { DemoLine } from './demo-line.tsx';

export interface DemoFrameProps extends Pick<LayerProps, 'over'> {
  address: string;
  close(): void;
}

export function DemoFrame({ address, close, over }: DemoFrameProps): ReactNode {
  const { t } = useTranslation();
  const whole = useRef<HTMLElement>(null);
  const frame = useRef<HTMLIFrameElement>(null);
  const [isThere, setThere] = useState(false);
  useDialogA11y(whole, { onClose: close, initialFocusRef: frame });
  useEffect(() => over?.(close), [over, close]);
  return (
    <section
      ref={whole}
      className="td-over"
      role="dialog"
      aria-modal="true"
      aria-label={t('teammate.demo.title')}
      data-testid="demo-over"
    >
      <DemoLine onClose={close} />
      <iframe
        ref={frame}
        title={t('teammate.demo.title')}
        src={address}
        onLoad={() => {
          setThere(true);
          giveKeyboard(frame.current!);
        }}
        sandbox="allow-scripts allow-same-origin allow-forms allow-modals allow-downloads allow-popups"
        allow="autoplay; clipboard-write"
      />
      {!isThere && (
        <div className="td-loading">
          <Loading />
        </div>
      )}
    </section>
  );
}

/** A frame that had it before its page was there has to be given it once more. */
function giveKeyboard(frame: HTMLIFrameElement): void {
  const { activeElement: now } = document;
  if (now !== frame && now !== document.body) return;
  frame.blur();
  frame.focus();
}
