// The second line of a row: the file's own name, and where it lies.
import { Fragment, type ReactNode } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import type { OfferCandidate } from '#shared/teammate/records/offers.ts';
import { createLogger } from '../../../../core/log/logger.ts';
import { EntityChip } from '../../../summon/answers/entity-chip.tsx';
import { openFailureWords } from '../../../summon/answers/open-failure.ts';
import type { ThreadEnv } from '../../thread-env.ts';

export interface WhereLineProps {
  row: OfferCandidate;
  /** The words of the line. The folder, where it is among them, can be opened if the file lies on this computer. */
  parts: readonly string[];
  env: ThreadEnv;
}

const log = createLogger('teammate');

export function WhereLine({ row, parts, env }: WhereLineProps): ReactNode {
  const { host, t, say } = env;
  const { ref, name, folder } = row;
  const { mine } = host;
  // A ref with a colon names another computer's file.
  const canReveal = Boolean(folder && mine?.revealable && mine.reveal && !ref.includes(':'));
  const words = canReveal ? parts.filter((part) => part !== folder) : parts;
  const reveal = async (): Promise<void> => {
    try {
      await mine!.reveal!(ref);
    } catch (failure) {
      log.warn('[dock-folder] reveal failed', { code: errCode(failure) });
      say(openFailureWords(failure, t, name));
    }
  };
  return (
    <span className="tt-where">
      {words.length > 0 && (
        <span>
          {words.map((part, at) => (
            <Fragment key={at}>
              {at > 0 && ' · '}
              <bdi>{part}</bdi>
            </Fragment>
          ))}
        </span>
      )}
      {canReveal && (
        <EntityChip kind="folder" label={folder!} size="xs" canReveal onOpen={reveal} testId="dock-folder" />
      )}
    </span>
  );
}
