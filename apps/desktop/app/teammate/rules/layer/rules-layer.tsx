// Keeps the names current with which rules are read, and shows the rules that were said outside of one's own thread.
import { type ReactNode, useEffect } from 'react';
import { useStore } from '../../../core/store.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { SheetFrame } from '../../settings/sheets/sheet-frame.tsx';
import type { LayerProps } from '../../thread/extensions/extension.ts';
import { notifyThreadExtChanged } from '../../thread/extensions/registry.ts';
import { PlainCard } from '../cards/plain-card.tsx';
import { setRulesNames } from '../client/rules-names.ts';
import { setStandingRuleSink } from '../said/intercept.ts';
import { saidStore, WITHOUT_ASKING_KEY } from '../said/said-store.ts';
import { withoutAskingSheet } from '../sheet/sheet-store.ts';
import { ruleuxCtx } from './rule-context.ts';

export function RulesLayer({ tm, conn }: LayerProps): ReactNode {
  const { t } = useTranslation();
  const { open, n } = useStore(withoutAskingSheet);
  const said = useStore(saidStore);
  useEffect(() => setRulesNames(ruleuxCtx(tm, conn)), [tm, conn]);
  useEffect(() => {
    setStandingRuleSink(() => withoutAskingSheet.open('said'));
    const unsubscribe = saidStore.subscribe(notifyThreadExtChanged);
    return () => {
      setStandingRuleSink(null);
      unsubscribe();
    };
  }, []);
  return (
    open && (
      <SheetFrame
        title={t('teammate.remember.list.title')}
        closeLabel={t('teammate.remember.list.close')}
        backLabel=""
        stepKey={String(n)}
        dir={1}
        onClose={withoutAskingSheet.close}
        testId="without-asking"
      >
        {said
          .filter(({ threadKey, state }) => threadKey === WITHOUT_ASKING_KEY && state !== 'dropped')
          .map((item) => (
            <PlainCard key={item.id} item={item} />
          ))}
      </SheetFrame>
    )
  );
}
