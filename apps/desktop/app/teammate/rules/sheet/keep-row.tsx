// A rule that keeps files back: they wait for the person, or never go.
import { type ReactNode, useRef } from 'react';
import type { Translate } from '../../../core/words/translate.ts';
import type { StandingRule } from '../client/types.ts';
import { ruleTitle } from '../words/rule-words.ts';
import { useBroughtForward } from './grant-row.tsx';
import { StopControl } from './stop-control.tsx';
import { useGrantStop } from './use-grant-stop.ts';

export interface KeepRowProps {
  r: StandingRule;
  t: Translate;
  locale: string;
  isFocused: boolean;
  announce(text: string): void;
}

export function KeepRow({ r, t, locale, isFocused, announce }: KeepRowProps): ReactNode {
  const stop = useGrantStop(r, 'list-keeps');
  const line = useRef<HTMLDivElement>(null);
  useBroughtForward(line, isFocused);
  const title = ruleTitle(t, locale, r);
  const stopped = t('teammate.remember.keepStopped');
  return (
    <li className="ru-row" data-testid="keep-row" data-focused={isFocused || undefined}>
      <div ref={line} className="ru-line" tabIndex={-1}>
        <p>{title}</p>
        {stop.state === 'stopped' && <p className="ru-quiet">{stopped}</p>}
      </div>
      <StopControl stop={stop} t={t} label={title} line={line} announce={announce} stopped={stopped} />
    </li>
  );
}
