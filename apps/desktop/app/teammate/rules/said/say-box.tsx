// A field in which a rule is said. What was said stands as a card under it.
import { SendHorizontal } from 'lucide-react';
import { type ReactNode, useId, useState } from 'react';
import { IconButton } from '../../../core/kit/controls/button.tsx';
import { sendOnEnter } from '../../../core/kit/request/request-field.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import { useParserWarm } from '../../parser-warm/use-parser-warm.ts';
import { parseRule } from '../reading/parse-rule.ts';
import type { RuleContext } from '../reading/rule-draft.ts';
import { readsRulesIn, ruleExample } from './rule-example.ts';
import './say-box.css';
import { saidStore } from './said-store.ts';

export interface SayBoxProps {
  /** Where the cards of what was said stand. */
  threadKey: string;
  ctx: RuleContext;
  label: string;
  placeholder: string;
}

export function SayBox({ threadKey, ctx, label, placeholder }: SayBoxProps): ReactNode {
  const { t, locale } = useTranslation();
  const [text, setText] = useState('');
  const [isUnclear, setUnclear] = useState(false);
  const noteId = useId();
  useParserWarm();

  function say(): void {
    const words = text.trim();
    if (!words) return;
    const { isRule, drafts } = parseRule(words, ctx);
    setUnclear(!isRule);
    if (!isRule) return;
    // Nobody asks for a file here.
    saidStore.add(
      threadKey,
      words,
      drafts.map(({ unsure, ...draft }) =>
        unsure === 'now-or-rule' ? draft : { ...draft, ...(unsure && { unsure }) },
      ),
    );
    setText('');
  }

  return (
    <form
      className="ru-say"
      onSubmit={(event) => {
        event.preventDefault();
        say();
      }}
    >
      <textarea
        className="ds-field"
        rows={1}
        dir="auto"
        data-testid="rule-say"
        aria-label={label}
        aria-describedby={isUnclear ? noteId : undefined}
        placeholder={placeholder}
        value={text}
        onChange={({ target }) => {
          setText(target.value);
          setUnclear(false);
        }}
        onKeyDown={sendOnEnter(say)}
      />
      <IconButton type="submit" look="primary" label={t('teammate.w3.ruleux.say.send')} disabled={!text.trim()}>
        <SendHorizontal size={18} />
      </IconButton>
      <p id={noteId} className="ru-say-note" role="status">
        {isUnclear &&
          (readsRulesIn(locale)
            ? t('teammate.w3.ruleux.say.unclear')
            : t('teammate.w3.ruleux.say.inEnglish', { example: ruleExample(locale, 'tmo.rules.ownExample') }))}
      </p>
    </form>
  );
}
