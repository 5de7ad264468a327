// All that goes without asking, grouped by who gets it, and what is kept back.

import { type ReactNode, useState } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { EmptyNote } from '../../../core/kit/figures/empty-note.tsx';
import { useAction } from '../../../core/service/use-action.ts';
import { useStore } from '../../../core/store.ts';
import { wordList } from '../../../core/words/lists.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { rulesClient } from '../client/rules-client.ts';
import { rulesNames, sharesNothing } from '../client/rules-names.ts';
import { grantNames, groupGrants } from '../lines/groups.ts';
import type { SendsLine } from '../lines/sends-line.ts';
import { AnswerFailed } from '../pieces/answer-failed.tsx';
import { useRememberState, useRules } from '../pieces/follow-rules.ts';
import { type SaidItem, saidStore, WITHOUT_ASKING_KEY } from '../said/said-store.ts';
import { TeamSwitchFix } from '../team-switch/team-switch-fix.tsx';
import { teamSwitchStore } from '../team-switch/team-switch-store.ts';
import { activityLine } from '../words/count-words.ts';
import { teamAutoState } from '../words/team-state.ts';
import { GrantRow } from './grant-row.tsx';
import { KeepRow } from './keep-row.tsx';
import { OtherAutoRow } from './other-auto-row.tsx';
import { SendsLineView } from './sends-line-view.tsx';
import type { SheetState } from './sheet-store.ts';
import { useSeenRules } from './use-seen-rules.ts';

/** A folder whose own switch lets its files go to a team. */
export interface FolderSwitch {
  key: string;
  folder: string;
  line: SendsLine;
  stop(): Promise<unknown>;
}

export interface WithoutAskingInputs {
  t: Translate;
  locale: string;
  /** What always waits for the person. */
  alwaysAsk: readonly string[];
  /** The folders that nothing leaves. */
  never: readonly string[];
  folderSwitches: readonly FolderSwitch[];
  onChangeAlwaysAsk?: (() => void) | undefined;
  /** Where rules are said. */
  say: ReactNode;
}

export function WithoutAskingList(props: WithoutAskingInputs & Pick<SheetState, 'focus'>): ReactNode {
  const { t, locale, alwaysAsk, never, folderSwitches, onChangeAlwaysAsk, say, focus } = props;
  const { rules, auto, available } = useRememberState();
  const { ready, activity } = useRules();
  const { teams, currentId } = useStore(teamSwitchStore);
  const [said, announce] = useState('');
  const above = useStore(saidStore).flatMap((item) => (isShownAbove(item) ? (item.ruleIds ?? []) : []));
  const shown = useSeenRules(rules, focus).filter(({ id }) => !above.includes(id));
  const names = grantNames(rulesNames(), teams);
  const groups = groupGrants(shown, names, locale, { includeOff: shown.map(({ id }) => id) });
  const others = shown.filter(({ effect, grant }) => effect === 'auto' && !grant);
  const keeps = shown.filter(({ effect }) => effect !== 'auto');
  const isSending =
    groups.length + others.length + folderSwitches.length > 0 ||
    rules.some(({ id, on, effect }) => on && effect === 'auto' && above.includes(id));
  const row = { t, locale, announce };
  return (
    <>
      <p className="ds-hidden-text" role="status">
        {said}
      </p>
      {say}
      {ready && !available && (
        <EmptyNote role="alert">
          {t(`teammate.remember.list.${rulesClient().kind === 'none' ? 'elsewhere' : 'unavailable'}`)}
        </EmptyNote>
      )}
      {isSending && <TeamSwitchFix st={teamAutoState(teams, currentId)} t={t} where="list" />}
      {isSending && sharesNothing(rulesNames()) && (
        <p className="ru-note" data-waits="">
          <span>{t('teammate.w3.ruleux.preview.noFolder')}</span>
          {onChangeAlwaysAsk && (
            <button type="button" className="ru-link" onClick={onChangeAlwaysAsk}>
              {t('teammate.remember.list.share')}
            </button>
          )}
        </p>
      )}
      {available && isSending && (
        <p className="ru-quiet" data-testid="rules-today">
          {activityLine(t, locale, activity)}
        </p>
      )}
      {groups.map(({ key, name, grants }) => (
        <section key={key} className="ru-group" aria-label={name}>
          <h3 dir="auto">{name}</h3>
          <ul className="ru-rows">
            {grants.map((r, index) => (
              <GrantRow
                key={r.id}
                {...row}
                r={r}
                names={names}
                auto={auto}
                isFocused={focus === r.id}
                index={index}
              />
            ))}
          </ul>
        </section>
      ))}
      {others.length + folderSwitches.length > 0 && (
        <section className="ru-group">
          {groups.length > 0 && <h3>{t('teammate.remember.list.others')}</h3>}
          <ul className="ru-rows">
            {others.map((r) => (
              <OtherAutoRow key={r.id} {...row} r={r} isFocused={focus === r.id} />
            ))}
            {folderSwitches.map((one) => (
              <SwitchRow key={one.key} t={t} one={one} />
            ))}
          </ul>
        </section>
      )}
      {available && !isSending && <EmptyNote>{t('teammate.remember.list.nothing')}</EmptyNote>}
      {(keeps.length > 0 || alwaysAsk.length > 0 || never.length > 0) && (
        <section className="ru-group" data-testid="kept-back">
          <h3>{t('teammate.remember.list.keeps')}</h3>
          {/* A single rule says it itself. */}
          {alwaysAsk.length > 0 && keeps.length !== 1 && (
            <p>{t('teammate.remember.list.alwaysAsk', { what: wordList(alwaysAsk, locale) })}</p>
          )}
          {never.length > 0 && <p>{t('teammate.remember.list.never', { folders: wordList(never, locale) })}</p>}
          {keeps.length > 0 && (
            <ul className="ru-rows">
              {keeps.map((r) => (
                <KeepRow key={r.id} {...row} r={r} isFocused={focus === r.id} />
              ))}
            </ul>
          )}
          {onChangeAlwaysAsk && (
            <button type="button" className="ru-link" onClick={onChangeAlwaysAsk}>
              {t('teammate.remember.list.change')}
            </button>
          )}
        </section>
      )}
    </>
  );
}

/** It was said and confirmed in this sheet, and has its end there. */
function isShownAbove({ threadKey, state }: SaidItem): boolean {
  return threadKey === WITHOUT_ASKING_KEY && state === 'confirmed';
}

/** Turned on again in the sharing sheet. */
function SwitchRow({ t, one: { line, stop } }: { t: Translate; one: FolderSwitch }): ReactNode {
  const turnOff = useAction('folder-switch-off', stop, () => t('teammate.w3.ruleux.error'));
  return (
    <li className="ru-row" data-testid="switch-row">
      <SendsLineView line={line} t={t} sub={turnOff.failure && <AnswerFailed failure={turnOff.failure} />} />
      <div className="ru-control">
        <Button
          look="outline"
          busy={turnOff.isBusy}
          aria-label={`${t('teammate.remember.stop')}: ${line.what}`}
          onClick={() => void turnOff.run()}
        >
          {t('teammate.remember.stop')}
        </Button>
      </div>
    </li>
  );
}
