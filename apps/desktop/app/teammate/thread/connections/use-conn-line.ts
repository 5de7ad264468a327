// What can be done with the connection of the open thread: a new link for the client, taking the invitation back, or ending it.
import { useRef, useState } from 'react';
import { copyText } from '../../../core/host/copy-text.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { statusOf } from '../../../core/service/network-error.ts';
import type { ThreadEnv } from '../thread-env.ts';

/** "cancel" takes back an invitation that nobody has accepted. */
export type ConnAction = 'link' | 'cancel' | 'end';

export interface ConnLine {
  /** What is being done. */
  doing: ConnAction | null;
  /** The last one that was made. */
  link: string;
  /** True when it is done. Says what came of it either way; while one runs, another press changes nothing. */
  run(action: ConnAction): Promise<boolean>;
}

export function useConnLine({ t, th, tm, conn, say }: ThreadEnv): ConnLine {
  const [doing, setDoing] = useState<ConnAction | null>(null);
  const [link, setLink] = useState('');
  /** A second press comes before the line has been drawn again. */
  const isRunning = useRef(false);

  async function act(action: ConnAction, id: string): Promise<string> {
    if (action === 'link') {
      const made = await conn.renewLink(id);
      setLink(made.link);
      const isCopied = await copyText(made.link);
      return t(isCopied ? 'teammate.conn.clients.newLinkCopied' : 'teammate.conn.clients.newLinkMade');
    }
    await conn.revoke(id);
    void tm.actions.refresh();
    const { name } = th;
    if (th.kind === 'firm') return t('teammate.conn.firms.ended', { firm: th.connection!.firm.name });
    return action === 'cancel'
      ? t('teammate.conn.clients.cancelled')
      : t('teammate.conn.clients.ended', { name });
  }

  async function run(action: ConnAction): Promise<boolean> {
    const id = th.connection?.id;
    if (!id || isRunning.current) return false;
    isRunning.current = true;
    setDoing(action);
    try {
      say(await act(action, id));
      return true;
    } catch (failure) {
      log.warn('[teammate-conn] action failed', { action, id: id.slice(0, 8), status: statusOf(failure) });
      say(t('teammate.conn.failed'));
      return false;
    } finally {
      isRunning.current = false;
      setDoing(null);
    }
  }
  return { doing, link, run };
}

const log = createLogger('teammate');
