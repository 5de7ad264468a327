// What never goes without its owner. What is ticked is held from now on; what is typed is read as a rule, which waits in their
// own thread until they confirm it.
import { type ReactNode, useState } from 'react';
import { Chip } from '../../../../core/kit/controls/chip.tsx';
import { ruleExample } from '../../../rules/said/rule-example.ts';
import { readsAsRule, W3_EXTS } from '../../../thread/extensions/registry.ts';
import { RulesPicture } from '../../pictures/scenes.tsx';
import { onboardBridge } from '../../setup/onboard-bridge.ts';
import { rulesRequest } from '../../state/rules-request.ts';
import { StepFoot, StepPage, type StepProps } from '../step-page.tsx';

/** The topics that people worry about, as rules know them. */
const HELD_TOPICS = ['salary-hr', 'health', 'id-docs', 'bank-tax', 'contracts', 'family-photos'] as const;

/** A rule that is cut short may say more than was meant, so nothing longer is taken. */
const MOST_CHARS = 500;

export function RulesStep({ env, t, end }: StepProps): ReactNode {
  const [topics, setTopics] = useState<readonly string[]>([]);
  const [words, setWords] = useState('');
  const [isBusy, setBusy] = useState(false);
  const canRead = W3_EXTS.some(([, extension]) => extension.readsAsRule);
  const isNoRule = words.trim() !== '' && !readsAsRule(words);

  async function goOn(): Promise<void> {
    if (isBusy) return;
    setBusy(true);
    const rules = rulesRequest(topics, words);
    const { ok } = rules ? await onboardBridge.sayRules(rules) : { ok: true };
    // There it waits to be confirmed, once the sheet has gone.
    if (ok && rules?.words) env.openThread('self');
    end({ rules, saved: ok });
  }

  return (
    <>
      <StepPage picture={<RulesPicture />} title={t('tmo.rules.title')} line={t('tmo.rules.line')}>
        <div className="tmo-chips" role="group" aria-label={t('tmo.rules.title')}>
          {HELD_TOPICS.map((topic) => (
            <Chip
              key={topic}
              isChosen={topics.includes(topic)}
              onClick={() =>
                setTopics((now) => (now.includes(topic) ? now.filter((one) => one !== topic) : [...now, topic]))
              }
            >
              {t(`tmo.rules.topic.${topic}`)}
            </Chip>
          ))}
        </div>
        {canRead && (
          <label className="tmo-field">
            <span>{t('tmo.rules.own')}</span>
            <input
              className="ds-field"
              type="text"
              dir="auto"
              maxLength={MOST_CHARS}
              placeholder={ruleExample(env.locale, 'tmo.rules.ownExample')}
              value={words}
              onChange={({ target }) => setWords(target.value)}
              onKeyDown={({ key, nativeEvent }) => {
                if (key === 'Enter' && !nativeEvent.isComposing && !isNoRule) void goOn();
              }}
            />
            {isNoRule && <small role="status">{t('tmo.rules.noRule')}</small>}
          </label>
        )}
      </StepPage>
      <StepFoot
        go={t('tmo.continue')}
        busy={isBusy}
        disabled={isNoRule}
        onGo={() => void goOn()}
        skip={t('tmo.skip')}
        onSkip={() => end({ rules: null })}
      />
    </>
  );
}
