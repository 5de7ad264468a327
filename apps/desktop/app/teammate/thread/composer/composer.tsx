// The field at the foot of a thread: the person says in a sentence what they need.
import { SendHorizontal } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { TEAMMATE_LIMITS } from '#shared/crypto/teammate-limits.ts';
import { IconButton } from '../../../core/kit/controls/button.tsx';
import { useStore } from '../../../core/store.ts';
import type { ThreadEnv } from '../thread-env.ts';
import type { ThreadExtItem, ThreadItem } from '../view-model/thread.ts';
import './composer.css';
import { drafts, setDraft } from './drafts.ts';

export interface ComposerProps {
  env: ThreadEnv;
  /** The thread's rows, in the order of time. */
  items: readonly (ThreadItem | ThreadExtItem)[];
  /** The person is deciding on an ask. */
  hasDock: boolean;
  /** Nobody can be asked here now. */
  isBlocked: boolean;
  /** An ask went out; what comes of it isn't known yet. */
  onAsked(): void;
}

/** One for each thread: give it the thread's key. */
export function Composer({ env, isBlocked, onAsked }: ComposerProps): ReactNode {
  const { t, th, tm } = env;
  const text = useStore(drafts, (all) => all[th.key] ?? '');
  const [isBusy, setBusy] = useState(false);
  const [failure, setFailure] = useState<string | null>(null);
  const words = text.trim();
  const canSend = Boolean(words) && !isBusy && !isBlocked;

  const submit = async (): Promise<void> => {
    if (!canSend) return;
    setFailure(null);
    setBusy(true);
    setDraft(th.key, '');
    try {
      const asked = tm.actions.ask(...askedIn(env, words));
      onAsked();
      await asked;
    } catch {
      setFailure(t('teammate.ask.error'));
      // What was typed since stays.
      if (!drafts.get()[th.key]) setDraft(th.key, text);
    } finally {
      setBusy(false);
    }
  };

  const label =
    th.kind === 'self' ? t('teammate.thread.askSelf') : t('teammate.thread.askThem', { name: th.name });
  return (
    <form
      className="tt-composer"
      onSubmit={(event) => {
        event.preventDefault();
        void submit();
      }}
    >
      <textarea
        data-testid="teammate-need"
        rows={1}
        dir="auto"
        aria-label={label}
        placeholder={label}
        maxLength={TEAMMATE_LIMITS.textMax}
        disabled={isBlocked}
        value={text}
        onChange={({ target }) => setDraft(th.key, target.value)}
        onKeyDown={(event) => {
          if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
          event.preventDefault();
          void submit();
        }}
      />
      <IconButton type="submit" look="primary" label={t('teammate.thread.ask')} disabled={!canSend}>
        <SendHorizontal size={18} />
      </IconButton>
      {failure && (
        <p className="tt-composer-failure" role="alert">
          {failure}
        </p>
      )}
    </form>
  );
}

type AskGiven = Parameters<ThreadEnv['tm']['actions']['ask']>;

function askedIn({ th: { kind, userId, person, connection } }: ThreadEnv, text: string): AskGiven {
  if (kind === 'self' || kind === 'team') return [{ scope: kind, text }];
  const view = { ...(person && { person }), ...(kind === 'client' && { connectionId: connection!.id }) };
  return [{ scope: 'person', toUserId: userId!, text }, view];
}
