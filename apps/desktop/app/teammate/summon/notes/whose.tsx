// Whom a word such as "dad" stands for: said above the files that it has found, and forgotten by a press.
import { type ReactNode, useCallback, useState } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import type { MineHost, WhoseKnown } from '#shared/teammate/records/mine.ts';
import { createLogger } from '../../../core/log/logger.ts';
import type { Translate } from '../../../core/words/translate.ts';
import './notes.css';
import { Said } from './said.tsx';

/**
 * What useWhoseMemory hands to WhoseLine, with `remember` for whoever learns a name. `remember`
 * and `forget` log a failed call instead of throwing it, so a press can ignore their promises.
 */
export interface WhoseMemory {
  known: WhoseKnown | null;
  /** It was forgotten a moment ago, for these very words. */
  forgotten: boolean;
  canForget: boolean;
  remember(ask: string, name: string): Promise<void>;
  forget(): Promise<void>;
}

const log = createLogger('summon');

/** `q` is the text that was searched for, `told` what its answer says. */
export function useWhoseMemory(
  mine: Pick<MineHost, 'whose' | 'whoseForget'> | undefined,
  q: string,
  told: WhoseKnown | undefined,
): WhoseMemory {
  // Both states carry the text they belong to, so a new search makes them stop matching without an
  // effect to clear them.
  const [just, setJust] = useState<(WhoseKnown & { q: string }) | null>(null);
  const [gone, setGone] = useState<{ role: string; q: string } | null>(null);
  // With `just` learned for "dad lease", it wins over `told` while q is "dad lease". Once q is
  // "mum", `told` counts again, or null without it.
  const known = (just?.q === q ? just : told) ?? null;

  const remember = useCallback(
    async (ask: string, name: string): Promise<void> => {
      if (!mine?.whose || !name) return;
      try {
        const learned = await mine.whose(ask, name);
        if (!learned) return;
        // Learning takes back an earlier forgetting. Otherwise the same text and role would still
        // be shown as forgotten.
        setGone(null);
        setJust({ ...learned, q: ask });
      } catch (error) {
        log.warn('[whose] not remembered', { code: errCode(error) });
      }
    },
    [mine],
  );
  const role = known?.role;
  const forget = useCallback(async (): Promise<void> => {
    if (!mine?.whoseForget || !role || !q) return;
    try {
      await mine.whoseForget(role);
      // Reached only when the host's call has succeeded, so a failure leaves the line as it was.
      setGone({ role, q });
      setJust(null);
    } catch (error) {
      log.warn('[whose] not forgotten', { code: errCode(error) });
    }
  }, [mine, role, q]);

  // After a forgetting, `known` falls back to `told`. If that still names the role, the line says
  // it was forgotten; if there is no `told`, `known` is null and the line disappears.
  const forgotten = known !== null && gone?.q === q && gone.role === known.role;
  return { known, forgotten, canForget: Boolean(mine?.whoseForget), remember, forget };
}

export function WhoseLine(
  props: Pick<WhoseMemory, 'known' | 'forgotten' | 'canForget' | 'forget'> & { t: Translate },
): ReactNode {
  const { t, known, forgotten, canForget, forget } = props;
  const role = known && whoseRoleLabel(t, known.role);
  if (!role) return null;
  return (
    <p className="sm-note" role="status" data-testid="summon-whose">
      {forgotten ? (
        t('teammate.whose.forgotten')
      ) : (
        <>
          <span>
            <Said t={t} text="teammate.whose.line" gap="name" words={known.name} more={{ role }} />
          </span>
          {canForget && (
            <button type="button" onClick={() => void forget()}>
              {t('teammate.whose.forget')}
            </button>
          )}
        </>
      )}
    </p>
  );
}

/** Empty for a word that nobody has written a text for. */
export function whoseRoleLabel(t: Translate, role: string): string {
  const key = `teammate.whose.role.${role}`;
  const label = t(key);
  // A label equal to its key means there is no text for the role; the empty string then makes
  // WhoseLine draw nothing.
  return label === key ? '' : label;
}
