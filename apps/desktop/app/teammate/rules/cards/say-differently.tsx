// The same rule in other words. What they say takes the place of what was read before.
import { type ReactNode, useState } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { createLogger } from '../../../core/log/logger.ts';
import type { Translate } from '../../../core/words/translate.ts';
import type { RulesClient } from '../client/types.ts';
import type { RuleContext, RuleDraft } from '../reading/rule-draft.ts';

export interface SayDifferentlyProps {
  client: RulesClient;
  ctx: RuleContext;
  t: Translate;
  onRead(drafts: readonly RuleDraft[]): void;
}

const log = createLogger('ruleux');

export function SayDifferently({ client, ctx, t, onRead }: SayDifferentlyProps): ReactNode {
  const [text, setText] = useState('');
  const [note, setNote] = useState('');

  // Each way out but the good one leaves the typed text in the field, so it can be changed and
  // read again.
  async function read(): Promise<void> {
    const words = text.trim();
    if (!words) return;
    try {
      const { isRule, drafts } = await client.parse(words, ctx);
      // Words that aren't a rule and a rule without any draft end alike: a note, and onRead isn't
      // called. What was read before thus stays in place.
      if (!isRule || drafts.length === 0) return setNote(t('teammate.w3.ruleux.card.unsureWhat'));
      onRead(drafts);
      // More may have been typed meanwhile.
      setText((now) => (now === text ? '' : now));
      // Takes away the note of an earlier try that failed.
      setNote('');
    } catch (error) {
      // Only the name of the error is logged, neither its message nor the words. Object() lets
      // even a thrown null be asked for its name.
      log.warn('[ruleux] parse failed', { name: Object(error).name });
      setNote(t('teammate.w3.ruleux.error'));
    }
  }
  return (
    <form
      className="ru-differently"
      onSubmit={(event) => {
        // Without this the browser would send the form itself and load the page anew.
        event.preventDefault();
        void read();
      }}
    >
      <input
        className="ds-field"
        dir="auto"
        data-testid="rule-differently"
        aria-label={t('teammate.w3.ruleux.card.differently')}
        placeholder={t('teammate.w3.ruleux.card.differently')}
        value={text}
        onChange={({ target }) => setText(target.value)}
      />
      <Button type="submit" look="outline" disabled={!text.trim()}>
        {t('teammate.w3.ruleux.card.read')}
      </Button>
      <p className="ru-quiet" role="status">
        {note}
      </p>
    </form>
  );
}
