// Blocks somebody, and reports them where the person wants that.
import { type ReactNode, useState } from 'react';
import { type BlockReason, type BlockReport, REASONS } from '#shared/teammate/records/blocks.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { useAction } from '../../../core/service/use-action.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { firstOf } from '../people/names.ts';
import type { BlocksStore, PersonToBlock } from './blocks-store.ts';
import './blocking.css';

/**
 * The form keeps the reason and the words itself; the caller only learns of a cancel or of a block
 * that went through.
 */
export interface BlockFormProps {
  person: PersonToBlock;
  store: BlocksStore;
  /** Where nothing above says whom it is about. */
  hasHeading?: boolean;
  onCancel(): void;
  /**
   * Comes only after the store has resolved. `reported` is the service's answer, not a sign that a
   * reason was picked here.
   */
  onDone(result: { reported: boolean }): void;
}

/**
 * The radios set `reason`, the button runs `block`, and `block` hands both to the store. The
 * reason alone decides whether the words field is drawn and which label the button has.
 */
export function BlockForm({ person, store, hasHeading, onCancel, onDone }: BlockFormProps): ReactNode {
  const { t } = useTranslation();
  // Null means blocking without a report. It is also the first radio, so the form can be sent as
  // it opens.
  const [reason, setReason] = useState<BlockReason | null>(null);
  const [words, setWords] = useState('');
  const name = firstOf(person.displayName);
  const block = useAction(
    'teammate-block',
    async () => {
      // Without a reason this is null, even if words were typed before the person went back to the
      // first radio: `words` keeps them, but they aren't sent. With a reason and blank words, a
      // report with empty words goes out.
      const report: BlockReport | null = reason && { reason, words: words.trim() };
      // If the store rejects, `onDone` is skipped, so the caller neither closes nor announces
      // anything.
      onDone(await store.block(person, report));
    },
    t('teammate.block.failed', { name }),
  );
  return (
    <div className="tt-block">
      {hasHeading && <h3>{t('teammate.block.title', { name })}</h3>}
      <fieldset>
        <legend>{t('teammate.block.reportToo')}</legend>
        {[null, ...REASONS].map((one) => (
          <label key={one ?? 'none'}>
            <input type="radio" name="reason" checked={one === reason} onChange={() => setReason(one)} />
            {t(`teammate.block.reason.${one ?? 'none'}`)}
          </label>
        ))}
      </fieldset>
      {reason && (
        <textarea
          className="ds-field"
          rows={3}
          maxLength={2000}
          aria-label={t('teammate.block.words')}
          placeholder={t('teammate.block.words')}
          value={words}
          onChange={({ target }) => setWords(target.value)}
        />
      )}
      {block.failure && <p role="alert">{block.failure}</p>}
      <div className="qd-foot">
        <Button onClick={onCancel}>{t('common.cancel')}</Button>
        <Button look="danger" busy={block.isBusy} testId="teammate-block" onClick={() => block.run()}>
          {t(reason ? 'teammate.block.goReport' : 'teammate.block.go', { name })}
        </Button>
      </div>
    </div>
  );
}
