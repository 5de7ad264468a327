// A rule that sends by itself without being one person's grant.
import { type ReactNode, useRef } from 'react';
import { useStore } from '../../../core/store.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { rulesNames, sharesNothing } from '../client/rules-names.ts';
import type { StandingRule } from '../client/types.ts';
import { ruleLine, teamsOfRule } from '../lines/rule-line.ts';
import { teamSwitchStore } from '../team-switch/team-switch-store.ts';
import { coveredPhrase } from '../words/rule-words.ts';
import { useBroughtForward } from './grant-row.tsx';
import { SendsLineView } from './sends-line-view.tsx';
import { StopControl } from './stop-control.tsx';
import { useGrantStop } from './use-grant-stop.ts';

export interface OtherAutoRowProps {
  r: StandingRule;
  t: Translate;
  locale: string;
  isFocused?: boolean;
  announce(text: string): void;
}

export function OtherAutoRow({ r, t, locale, isFocused = false, announce }: OtherAutoRowProps): ReactNode {
  const stop = useGrantStop(r, 'list-other');
  const line = useRef<HTMLDivElement>(null);
  const { teams } = useStore(teamSwitchStore);
  useBroughtForward(line, isFocused);
  const own = teamsOfRule(r, (id) => teams.find((team) => team.id === id)?.name);
  const said = ruleLine(t, locale, r, coveredPhrase(t, locale, r), own, rulesNames().teams ?? []);
  const stopped = t('teammate.remember.stoppedPlain');
  const note =
    stop.state === 'stopped'
      ? stopped
      : sharesNothing(rulesNames())
        ? ''
        : t('teammate.remember.list.otherNote');
  return (
    <li className="ru-row" data-testid="auto-row" data-focused={isFocused || undefined}>
      <SendsLineView ref={line} line={said} t={t} sub={note && <p className="ru-quiet">{note}</p>} />
      <StopControl stop={stop} t={t} label={said.what} line={line} announce={announce} stopped={stopped} />
    </li>
  );
}
