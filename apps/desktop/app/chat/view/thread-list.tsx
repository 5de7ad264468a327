// The person's conversations.
import { Plus } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '../../core/kit/controls/button.tsx';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { chat } from '../store/chat-store.ts';

export function ThreadList(props: { currentId: string; onGoThread(id: string): void }): ReactNode {
  const { t } = useTranslation();
  const threads = useStore(chat, (now) => now.threads);
  return (
    <nav className="cht-threads" aria-label={t('chat.threads.label')}>
      <Button onClick={() => props.onGoThread('')} testId="chat-new">
        <Plus size={16} aria-hidden="true" />
        {t('chat.threads.new')}
      </Button>
      {threads.map(({ id, title }) => (
        <button
          key={id}
          type="button"
          className="cht-thread"
          aria-current={id === props.currentId || undefined}
          onClick={() => props.onGoThread(id)}
        >
          {title}
        </button>
      ))}
    </nav>
  );
}
