// A rule that was said: what it means in words, how often it would have answered, and the press that makes it one.
import { type ReactNode, useEffect, useState } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { useAction } from '../../../core/service/use-action.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { rulesClient } from '../client/rules-client.ts';
import type { PreviewTick } from '../client/types.ts';
import { normaliseDraft } from '../reading/normalise.ts';
import { openQuestion } from '../reading/open-question.ts';
import type { RuleDraft } from '../reading/rule-draft.ts';
import { type SaidItem, saidStore } from '../said/said-store.ts';
import { previewHeadline } from '../words/count-words.ts';
import { ruleTitle } from '../words/rule-words.ts';
import './plain-card.css';

/**
 * An open item can be confirmed; in any other state the button stops its rules. What is drawn
 * follows the item, so both actions end by updating saidStore.
 */
export function PlainCard({ item }: { item: SaidItem }): ReactNode {
  const { t } = useTranslation();
  const drafts = item.drafts.map(normaliseDraft);
  // A single open question holds up all drafts, as they are saved in one call.
  const isOpen = drafts.some((draft) => openQuestion(draft) !== null);
  const failed = () => t('teammate.w3.ruleux.error');
  const confirm = useAction(
    'rule-confirm',
    async () => {
      // The store is told only after the save, so a failure leaves the item open for another
      // press. The ids are kept because stopping needs them.
      const rules = await rulesClient().save(drafts, 'said');
      saidStore.update(item.id, { state: 'confirmed', drafts, ruleIds: rules.map(({ id }) => id) });
    },
    failed,
  );
  const stop = useAction(
    'rule-stop',
    async () => {
      // One after the other: a failure ends the loop before the item is dropped, and the next
      // press begins with the first id again.
      for (const id of item.ruleIds ?? []) await rulesClient().stopRule(id);
      saidStore.update(item.id, { state: 'dropped' });
    },
    failed,
  );
  return (
    <section className="ru-plain" data-testid="rule-card" data-state={item.state}>
      {drafts.map((draft, at) => (
        <Line key={at} draft={draft} />
      ))}
      {isOpen && <p>{t('teammate.w3.ruleux.card.unsureWhat')}</p>}
      {item.state === 'open' ? (
        <Button look="primary" disabled={isOpen} busy={confirm.isBusy} onClick={() => void confirm.run()}>
          {t('teammate.w3.ruleux.card.confirm')}
        </Button>
      ) : (
        <Button busy={stop.isBusy} onClick={() => void stop.run()}>
          {t('teammate.remember.stop')}
        </Button>
      )}
      {(confirm.failure ?? stop.failure) && <p role="alert">{confirm.failure ?? stop.failure}</p>}
    </section>
  );
}

function Line({ draft }: { draft: RuleDraft }): ReactNode {
  const { t, locale } = useTranslation();
  const [tick, setTick] = useState<PreviewTick | null>(null);
  // The card normalises its drafts at every render, so the effect goes by their text. Equal words
  // leave a running count alone, where a new object would start it over.
  const said = JSON.stringify(draft);
  useEffect(() => {
    // Belongs to this run of the effect, so a count for an older draft can't write over that of a
    // newer one.
    let isShown = true;
    async function count(): Promise<void> {
      for await (const next of rulesClient().preview(JSON.parse(said))) {
        // Looked at when a tick arrives. Leaving the loop also calls the iterator's return, if it
        // has one, which lets the preview end.
        if (!isShown) return;
        setTick(next);
      }
    }
    // The count is an extra: when it fails, the last number stays, or none is shown, and
    // confirming doesn't depend on it.
    count().catch(() => {});
    return () => {
      isShown = false;
    };
  }, [said]);
  // Called with null before the first tick, but its words are drawn only once there is one.
  const { pre, post, n } = previewHeadline(t, locale, draft, tick);
  return (
    <div>
      <strong dir="auto">{ruleTitle(t, locale, draft)}</strong>
      {tick && (
        <p>
          {pre}
          {n}
          {post}
        </p>
      )}
    </div>
  );
}
