// Whose files no longer come unasked. Nothing is drawn where there is nobody.
import { type ReactNode, useEffect, useState } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import type { GiftBlocked } from '#shared/teammate/records/blocks.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { Row } from '../../../core/kit/rows/rows.tsx';
import { createLogger } from '../../../core/log/logger.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import type { ThreadEnv } from '../thread-env.ts';
import './blocking.css';

/**
 * Reads the list once for each host and keeps it here; unblocking takes a person out without
 * reading again.
 */
export function GiftBlocksRow({ host, say }: { host: TeammateHost; say: ThreadEnv['say'] }): ReactNode {
  const { t } = useTranslation();
  const [people, setPeople] = useState<readonly GiftBlocked[]>([]);
  useEffect(() => {
    // An answer that comes after the host has changed or the row has gone is dropped, so one
    // host's people can't appear under another.
    let isShown = true;
    // Clears the former host's people at once, before the new read is back.
    setPeople([]);
    // Where the host has no `giftBlocks`, the whole chain is skipped and the list stays empty.
    host.giftBlocks?.().then(
      (read) => isShown && setPeople(read),
      (error) => log.warn('[gift-blocks] read failed', { code: errCode(error) }),
    );
    return () => {
      isShown = false;
    };
  }, [host]);

  async function unblock({ userId }: GiftBlocked): Promise<void> {
    try {
      // The `!` holds because the row isn't drawn without `unblockGifts`, so there is no button
      // that leads here.
      await host.unblockGifts!(userId);
      // Runs only after the host has agreed; on failure the person stays listed and can be tried
      // again. It filters the latest list, so two unblocks at the same time don't bring each
      // other's person back.
      setPeople((before) => before.filter((one) => one.userId !== userId));
    } catch (error) {
      log.warn('[gift-blocks] unblock failed', { code: errCode(error) });
      say(t('teammate.settings.saveFailed'));
    }
  }

  if (!people.length || !host.unblockGifts) return null;
  return (
    <Row
      title={t('teammate.gift.blockedTitle')}
      sub={t('teammate.gift.blockedSub')}
      stack
      control={people.map((person) => (
        <div key={person.userId} className="tt-gift-blocked">
          <bdi>{person.displayName}</bdi>
          <Button onClick={() => unblock(person)}>{t('teammate.gift.unblock')}</Button>
        </div>
      ))}
    />
  );
}

const log = createLogger('TeammateGiftBlocks');
