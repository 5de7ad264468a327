// What a device knows of a file that it offers itself: its picture, its bytes, and the way to open it.
import { type MouseEvent, useCallback, useEffect, useState } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import type { OfferCandidate } from '#shared/teammate/records/offers.ts';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { openFailureWords } from '../../summon/answers/open-failure.ts';
import { isThumbDataUrl } from '../../transfer/previews/remembered-pictures.ts';

export type Say = (text: string) => void;

const log = createLogger('teammate');

/** The file itself; null until it is here, and where there is none. Its object address lives as long as it is shown. */
export function useCandidateFile(
  host: TeammateHost,
  candidate: OfferCandidate,
  on: boolean,
): ReceivedFile | null {
  const { ref } = candidate;
  const [held, setHeld] = useState<{ ref: string; file: ReceivedFile } | null>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the ref stands for the file.
  useEffect(() => {
    if (!on || !host.candidateFile) return;
    let isLeft = false;
    let url: string | null = null;
    host.candidateFile(candidate).then(
      (file) => {
        url = file?.url ?? null;
        if (isLeft) release(url);
        else if (file) setHeld({ ref, file });
      },
      (error) => log.debug('[teammate-thumb] no file', { code: errCode(error) }),
    );
    return () => {
      isLeft = true;
      release(url);
      setHeld(null);
    };
  }, [host, ref, on]);
  return on && held?.ref === ref ? held.file : null;
}

/** Its small picture, as a data address. */
export function useCandidateThumb(host: TeammateHost, candidate: OfferCandidate, own: boolean): string | null {
  const { ref } = candidate;
  const [held, setHeld] = useState<{ ref: string; url: string } | null>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the ref stands for the file.
  useEffect(() => {
    if (!own || !host.candidateThumbnail) return;
    let isLeft = false;
    host.candidateThumbnail(candidate).then(
      (url) => {
        if (!isLeft && isThumbDataUrl(url)) setHeld({ ref, url });
      },
      (error) => log.debug('[teammate-thumb] none', { code: errCode(error) }),
    );
    return () => {
      isLeft = true;
    };
  }, [host, ref, own]);
  return own && held?.ref === ref ? held.url : null;
}

/** Opens the file in the system's own viewer. */
export function useCandidateView(
  host: TeammateHost,
  candidate: OfferCandidate,
  say: Say,
): (event: MouseEvent) => Promise<void> {
  const { t } = useTranslation();
  return useCallback(
    async (event) => {
      event.preventDefault();
      event.stopPropagation();
      try {
        await host.viewCandidate?.(candidate);
      } catch (error) {
        log.warn('[teammate-view] failed', { code: errCode(error) });
        say(openFailureWords(error, t, null, t('teammate.requests.viewFailed')));
      }
    },
    [host, candidate, say, t],
  );
}

function release(url: string | null): void {
  if (url) URL.revokeObjectURL(url);
}
