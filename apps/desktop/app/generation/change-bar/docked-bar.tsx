// The same bar where it may not float over the page: folded to a button at the page's foot, until it is asked for.
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { liftsToasts } from '../../core/kit/place/toast-obstacle.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { returnKeyboard } from '../../editor/view/keyboard-return.ts';
import { BarLine, type ChangeBarProps, leaveBar, SendArrow, Sparkle } from './change-bar.tsx';
import { PAGE_EDIT_CALL, useBarField } from './sending.ts';
import './change-bar.css';

export const DOCK_OPEN_MIN = 260;
export const DOCK_OPEN_MAX = 520;
const FOCUS_AFTER_MS = 40;
/** Whoever has a second request in mind has begun to type it by then. */
const RESTS_AFTER_MS = 700;

export function DockedChangeBar(props: ChangeBarProps): ReactNode {
  const { t } = useTranslation();
  const bar = useRef<HTMLDivElement>(null);
  const [width, setWidth] = useState<number | null>(null);
  const fold = () => setWidth(null);
  const folding = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(folding.current), []);
  const field = useBarField({
    ...props,
    callId: () => PAGE_EDIT_CALL,
    submit: props.onSubmit,
    onLeave: fold,
    onSent() {
      clearTimeout(folding.current);
      folding.current = setTimeout(() => {
        const input = bar.current?.querySelector('input');
        if (!input || input.value) return;
        const hadKeyboard = document.activeElement === input;
        fold();
        if (hadKeyboard) returnKeyboard();
      }, RESTS_AFTER_MS);
    },
  });
  const wantsKeyboard = useRef(false);
  const expand = (isPressed: boolean) => {
    wantsKeyboard.current = isPressed;
    setWidth(openWidthIn(bar.current?.parentElement?.clientWidth));
  };
  const isOpen = width !== null;
  // A request that came back is to be seen.
  const hasRequest = field.value !== '';
  // biome-ignore lint/correctness/useExhaustiveDependencies: only a request that arrives opens it.
  useEffect(() => {
    if (hasRequest && !isOpen) expand(false);
  }, [hasRequest]);
  useEffect(() => {
    // What opens by itself takes no letter from whoever writes in the page.
    if (!isOpen || !wantsKeyboard.current) return;
    const timer = setTimeout(() => field.input.current?.focus(), FOCUS_AFTER_MS);
    return () => clearTimeout(timer);
  }, [isOpen, field.input]);

  return (
    <div ref={bar} className="pcd" style={isOpen ? { width } : undefined} data-testid="docked-change-bar">
      {isOpen ? (
        <div
          ref={liftsToasts}
          className="pcb-box"
          data-open=""
          data-toast-avoid=""
          onBlur={(event) => leaveBar(event, field)}
        >
          <Sparkle isWorking={props.isBusy || field.isSending} />
          <BarLine field={field} label={t('pageChange.ask')} isOpen />
          {props.attach}
          <SendArrow field={field} />
        </div>
      ) : (
        <button
          ref={liftsToasts}
          type="button"
          className="pcd-open"
          data-guide="ask-vyr"
          data-toast-avoid=""
          aria-label={t('pageChange.ask')}
          onClick={() => expand(true)}
        >
          <Sparkle isWorking={props.isBusy} />
          <span>{t('pageChange.short')}</span>
        </button>
      )}
    </div>
  );
}

export function openWidthIn(row = DOCK_OPEN_MAX + 48): number {
  return Math.round(Math.max(Math.min(DOCK_OPEN_MIN, row - 16), Math.min(DOCK_OPEN_MAX, row - 48)));
}
