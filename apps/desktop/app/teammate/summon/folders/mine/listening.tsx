// What is said of recordings, on a computer that listens to them.
import { type ReactNode, useEffect, useState } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import type { DecoderHint, ListenHost, ListeningState } from '#shared/teammate/records/listening.ts';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { createLogger } from '../../../../core/log/logger.ts';
import type { Translate } from '../../../../core/words/translate.ts';
import { InfoLine } from '../browser/folder-lines.tsx';
import { speechLine } from './speech-line.ts';

const log = createLogger('teammate');

/**
 * Asks the host once for each listen object and draws from that answer. Until it arrives, or if it
 * fails, state is null and neither line appears, since speechLine gives null for an unknown state.
 */
export function Listening(props: { t: Translate; listen: ListenHost; say(text: string): void }): ReactNode {
  const { t, listen, say } = props;
  const [state, setState] = useState<ListeningState | null>(null);
  useEffect(() => {
    // An answer that comes after the component is gone, or after listen was exchanged, is dropped
    // and can't overwrite newer state.
    let isShown = true;
    listen.get().then(
      (now) => isShown && setState(now),
      (error) => log.warn('[listen] not read', { code: errCode(error) }),
    );
    return () => {
      isShown = false;
    };
  }, [listen]);
  const line = speechLine(state?.speech, t);
  // openDecoder is optional and is passed on below as a bare function, so it is bound to listen
  // there to keep its this.
  const hint = state?.decoder?.hint;
  return (
    <>
      {line && (
        <p className="fo-note" data-live={line.live || undefined}>
          {line.text}
        </p>
      )}
      {hint && <DecoderLine t={t} hint={hint} say={say} onOpen={listen.openDecoder?.bind(listen)} />}
    </>
  );
}

export interface DecoderLineProps {
  t: Translate;
  hint: DecoderHint;
  /** Opens the system's page that has the decoder. */
  onOpen?: (() => Promise<void>) | undefined;
  say(text: string): void;
}

/**
 * Chooses one of three hints. A reason in why goes first, whatever the system is. Linux gets a
 * command to run if one is known, and every other value of os gets the Windows text with its
 * button.
 */
export function DecoderLine({ t, hint, onOpen, say }: DecoderLineProps): ReactNode {
  const { os, why, cmd } = hint;
  if (why) return <InfoLine>{t('teammate.av.decoder.hdr')}</InfoLine>;
  if (os === 'linux') {
    return (
      <InfoLine>{cmd ? t('teammate.av.decoder.linuxCmd', { cmd }) : t('teammate.av.decoder.linux')}</InfoLine>
    );
  }
  const open = async (): Promise<void> => {
    try {
      // The button that leads here is drawn only with an onOpen, so it is present. If opening
      // fails, the log gets just the error's code and the person a general notice.
      await onOpen!();
    } catch (error) {
      log.warn('[listen] decoder page failed', { code: errCode(error) });
      say(t('teammate.settings.saveFailed'));
    }
  };
  return (
    <InfoLine>
      {t('teammate.av.decoder.windows')}{' '}
      {onOpen && (
        <Button className="tt-link" onClick={open}>
          {t('teammate.av.decoder.get')}
        </Button>
      )}
    </InfoLine>
  );
}
