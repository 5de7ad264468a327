// Stands in place of the composer until a client has accepted: there is nobody to ask yet.
import type { ReactNode } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import type { ThreadEnv } from '../thread-env.ts';
import './connections.css';
import { useConnLine } from './use-conn-line.ts';

/**
 * Draws what `useConnLine` holds. `link` is empty until a new one has been made here, so the input
 * isn't there at first, and the link is gone from view once this is unmounted.
 */
export function PendingClient({ env }: { env: ThreadEnv }): ReactNode {
  const { t, th, openThread } = env;
  const { doing, link, run } = useConnLine(env);
  // Leaves the thread only when the invitation was really taken back. `run` gives false on a
  // failure or while another action runs, and then the person stays where they are.
  const takeBack = async (): Promise<void> => {
    if (await run('cancel')) openThread('self');
  };
  return (
    <div className="tt-pending" data-testid="teammate-pending-client">
      <p>{t('teammate.conn.pending', { name: th.name })}</p>
      {link && (
        <input
          className="ds-field"
          readOnly
          dir="ltr"
          value={link}
          aria-label={t('teammate.conn.connect.link')}
        />
      )}
      <div>
        <Button look="primary" busy={doing === 'link'} onClick={() => void run('link')}>
          {t('teammate.conn.pending.newLink')}
        </Button>
        <Button busy={doing === 'cancel'} onClick={() => void takeBack()}>
          {t('teammate.conn.pending.takeBack')}
        </Button>
      </div>
    </div>
  );
}
