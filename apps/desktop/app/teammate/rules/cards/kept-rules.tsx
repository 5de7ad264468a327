// Rules that were just made, each with its end.
import { Check } from 'lucide-react';
import { type ReactNode, useRef } from 'react';
import { useStore } from '../../../core/store.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { rulesNames } from '../client/rules-names.ts';
import type { StandingRule } from '../client/types.ts';
import { grantNames } from '../lines/groups.ts';
import { useRules } from '../pieces/follow-rules.ts';
import { PendingStop } from '../pieces/pending-stop.tsx';
import { StopControl } from '../sheet/stop-control.tsx';
import { useGrantStop } from '../sheet/use-grant-stop.ts';
import { teamSwitchStore } from '../team-switch/team-switch-store.ts';
import { ruleCountLine } from '../words/count-words.ts';
import { keptTitle } from './draft-title.ts';

export interface KeptRulesProps {
  /**
   * Ids and not the rules themselves, so that each line shows its rule as it stands now in the
   * followed list.
   */
  ids: readonly string[];
  t: Translate;
  locale: string;
}

export function KeptRules({ ids, t, locale }: KeptRulesProps): ReactNode {
  // The list decides the order, not ids. With ids b, a, x and rules a, b, c the lines are a, b: an
  // id that isn't in the list is passed over, and one given twice makes one line.
  const { rules } = useRules();
  return (
    <ul className="ru-kept">
      {rules
        .filter(({ id }) => ids.includes(id))
        .map((rule) => (
          <KeptRule key={rule.id} rule={rule} t={t} locale={locale} />
        ))}
    </ul>
  );
}

function KeptRule({ rule, t, locale }: { rule: StandingRule; t: Translate; locale: string }): ReactNode {
  const { teams } = useStore(teamSwitchStore);
  const stop = useGrantStop(rule, 'card');
  // Handed to StopControl. The tabIndex of -1 on that element lets code focus it while the Tab key
  // passes it by.
  const line = useRef<HTMLDivElement>(null);
  const title = keptTitle(t, locale, rule, grantNames(rulesNames(), teams));
  // Used both in the status line and by StopControl, so the two say the same.
  const stopped = t(
    rule.effect === 'auto' ? 'teammate.remember.stoppedPlain' : 'teammate.remember.keepStopped',
  );
  // Being stopped comes before the other words of the status line, then a start that is still
  // pending, then the count. While a stop is waiting, PendingStop takes the place of that line,
  // but only for a rule with a grant, whose folder it names.
  const isOff = stop.state === 'stopped';
  // No count gives an empty line, whereas 0 is a count and gets its words.
  const counted = rule.count === undefined ? '' : ruleCountLine(t, locale, rule);
  return (
    <li className="ru-row" data-off={isOff || undefined}>
      <Check size={16} aria-hidden="true" />
      <div ref={line} className="ru-line" tabIndex={-1}>
        <p>{title}</p>
        {stop.state === 'waiting' && rule.grant ? (
          <PendingStop t={t} folder={rule.grant.folderName} busy={stop.busy} onRetry={() => void stop.stop()} />
        ) : (
          <p className="ru-quiet" role="status">
            {isOff ? stopped : rule.waits === 'start' ? t('teammate.remember.startPending') : counted}
          </p>
        )}
      </div>
      <StopControl stop={stop} t={t} label={title} line={line} announce={NOBODY} stopped={stopped} />
    </li>
  );
}

/** The line says it itself. */
const NOBODY = (): void => {};
