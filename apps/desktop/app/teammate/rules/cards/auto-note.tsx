// In place of what a thread says of a file that went by itself: which rule has sent it, and the way to that rule.
import type { ReactNode } from 'react';
import { lazyNamed } from '../../../core/host/lazy-named.ts';
import type { AutoNoteProps } from '../../thread/extensions/extension.ts';
import { rulesClient } from '../client/rules-client.ts';
import { useRules } from '../pieces/follow-rules.ts';

const AutoSentNote = lazyNamed(() => import('./auto-sent-note.tsx'), 'AutoSentNote');

export function AutoNote({ targetId, env: { t, locale }, children }: AutoNoteProps): ReactNode {
  const { auto, rules } = useRules();
  const entry = auto.find((sent) => sent.targetId === targetId);
  if (!entry) return children;
  return (
    <AutoSentNote
      entry={entry}
      rule={rules.find(({ id }) => id === entry.ruleId)}
      client={rulesClient()}
      t={t}
      locale={locale}
      otherwise={children}
    />
  );
}
