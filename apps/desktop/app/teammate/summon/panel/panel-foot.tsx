// Below the list: what has become of a send or an ask, whom Enter would ask, and the way back to the last answers.
import type { ReactNode } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import type { Translate } from '../../../core/words/translate.ts';
import { isMyself } from '../people/destination.ts';
import { names } from '../results/names.ts';
import type { SendLine } from './direct-send.ts';
import { Earlier, whoIsAsked } from './earlier.tsx';
import type { PanelState } from './use-panel.ts';

export function PanelFoot({ t, panel }: { t: Translate; panel: PanelState }): ReactNode {
  const { summon, direct, isHome, nameRows, chosen } = panel;
  const { dest, error, busy, sent, isSentShown } = summon;
  const canAsk = !isMyself(dest) && !isHome && nameRows.length === 0;
  return (
    <div className="sm-foot">
      <p role="status">
        {error ? t(`teammate.w3.summon.error.${error}`) : direct.line && lineWords(t, direct.line)}
      </p>
      {canAsk && (
        <Button look="primary" busy={busy} testId="summon-ask" onClick={() => void summon.ask()}>
          {t('teammate.w3.summon.ask', { names: whoIsAsked(t, dest) })}
          {chosen === null && <kbd className="ds-key">↵</kbd>}
        </Button>
      )}
      {sent && !isSentShown && isHome && <Earlier summon={summon} t={t} />}
    </div>
  );
}

function lineWords(t: Translate, { kind, names: who, missed }: SendLine): string {
  return t(`teammate.w3.summon.line.${kind}`, { names: names(t, who), missed: names(t, missed ?? []) });
}
