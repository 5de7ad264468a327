// Stands in place of the composer until a client has accepted: there is nobody to ask yet.
import { type ReactNode, useState } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { createLogger } from '../../../core/log/logger.ts';
import { errText } from '../../../core/service/network-error.ts';
import { useAction } from '../../../core/service/use-action.ts';
import type { ThreadEnv } from '../thread-env.ts';
import './connections.css';

export function PendingClient({ env }: { env: ThreadEnv }): ReactNode {
  const { t, th, conn, say, openThread } = env;
  const { id } = th.connection!;
  const [link, setLink] = useState('');
  const failed = t('teammate.conn.failed');
  const copy = useAction(
    'teammate-conn',
    async () => {
      const made = link || (await conn.renewLink(id)).link;
      setLink(made);
      try {
        await navigator.clipboard.writeText(made);
        say(t('teammate.conn.connect.copied'));
      } catch (error) {
        log.warn('[teammate-conn] copy failed', { message: errText(error, 'no reason given') });
        say(t('teammate.conn.connect.copyByHand'));
      }
    },
    failed,
    { inNotice: true },
  );
  const end = useAction(
    'teammate-conn',
    async () => {
      await conn.revoke(id);
      openThread('self');
    },
    failed,
    { inNotice: true },
  );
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
        <Button look="primary" busy={copy.isBusy} onClick={() => copy.run()}>
          {t('teammate.conn.pending.newLink')}
        </Button>
        <Button busy={end.isBusy} onClick={() => end.run()}>
          {t('teammate.conn.pending.takeBack')}
        </Button>
      </div>
    </div>
  );
}

const log = createLogger('TeammateConnect');
