// A folder that somebody gets without asking, what has gone by that, and its end.
import { type CSSProperties, type ReactNode, type RefObject, useEffect, useRef } from 'react';
import type { Translate } from '../../../core/words/translate.ts';
import type { AutoSend, StandingRule } from '../client/types.ts';
import type { GrantNames } from '../lines/groups.ts';
import { grantLine } from '../lines/sends-line.ts';
import { PendingStop } from '../pieces/pending-stop.tsx';
import { usageLine } from '../remember/notice.ts';
import { SendsLineView } from './sends-line-view.tsx';
import { StopControl } from './stop-control.tsx';
import { useGrantStop } from './use-grant-stop.ts';

export interface GrantRowProps {
  r: StandingRule;
  names: GrantNames;
  /** Of all rules. */
  auto: readonly AutoSend[];
  t: Translate;
  locale: string;
  /** The sheet was opened for it. */
  isFocused: boolean;
  /** The rows come in one after another. */
  index: number;
  announce(text: string): void;
}

export function GrantRow(props: GrantRowProps): ReactNode {
  const { r, names, auto, t, locale, isFocused, index, announce } = props;
  const stop = useGrantStop(r, 'list');
  const line = useRef<HTMLDivElement>(null);
  useBroughtForward(line, isFocused);
  if (!r.grant) return null;
  const { folderName: folder } = r.grant;
  const said = grantLine(t, locale, r.grant, names);
  const stopped = t('teammate.remember.stoppedPlain');
  return (
    <li
      className="ru-row"
      data-testid="grant-row"
      data-focused={isFocused || undefined}
      style={{ '--ru-order': index } as CSSProperties}
    >
      <SendsLineView
        ref={line}
        line={said}
        t={t}
        sub={
          stop.state === 'waiting' ? (
            <PendingStop t={t} folder={folder} busy={stop.busy} onRetry={() => void stop.stop()} />
          ) : (
            <p className="ru-quiet">
              {stop.state === 'stopped'
                ? stopped
                : r.waits === 'start'
                  ? t('teammate.remember.startPending')
                  : usageLine(
                      t,
                      locale,
                      auto.filter(({ ruleId }) => ruleId === r.id),
                    )}
            </p>
          )
        }
      />
      <StopControl stop={stop} t={t} label={said.what} line={line} announce={announce} stopped={stopped} />
    </li>
  );
}

/** The row for which the sheet was opened comes in sight, and is where the keyboard begins. */
export function useBroughtForward(line: RefObject<HTMLElement | null>, isFocused: boolean): void {
  useEffect(() => {
    if (!isFocused) return;
    // The sheet takes the keyboard itself as it opens.
    const frame = requestAnimationFrame(() => {
      line.current?.scrollIntoView({ block: 'center' });
      line.current?.focus({ preventScroll: true });
    });
    return () => cancelAnimationFrame(frame);
  }, [line, isFocused]);
}
