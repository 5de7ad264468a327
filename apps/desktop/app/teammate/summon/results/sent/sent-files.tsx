// "What did I send Ben last week": the files that went out, and whether they are still the same here.
import { type ReactNode, useEffect, useState } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import type { MineHost } from '#shared/teammate/records/mine.ts';
import type { SentFile, SentVersion } from '#shared/teammate/records/own-sends.ts';
import { kindFamily } from '#shared/teammate/words/kind-family.ts';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { Switch } from '../../../../core/kit/controls/switch.tsx';
import { showToast } from '../../../../core/kit/notices/notices.ts';
import { createLogger } from '../../../../core/log/logger.ts';
import type { Translate } from '../../../../core/words/translate.ts';
import { FamilyGlyph } from '../../../thread/candidates/kind-glyph.tsx';
import { openFailureWords } from '../../answers/open-failure.ts';
import { sentDay } from '../../words/date-label.ts';
import './sent-files.css';
import { type SentAction, sentRowView, versionMoment } from './sent-view.ts';
import { useSentState } from './use-sent-state.ts';

/**
 * Asks the host for sent files that fit a typed line, then shows them with what can still be done
 * with each. The hook waits for a pause in the typing, and hands back an answer only for the line
 * it was asked with. Each row takes its wording and its possible actions from `sentRowView`, and
 * draws a button only where the host can carry the action out. Failures to open end in a notice,
 * and the switch for keeping copies stands below the rows, even when there are none.
 */
type Sent = NonNullable<MineHost['sent']>;

export interface SentFilesProps {
  t: Translate;
  mine: MineHost;
  files: readonly SentFile[];
}

const PAUSE_MS = 250;
const log = createLogger('summon');

/** Null for a line that asks for something else. */
export function useSentFiles(sent: MineHost['sent'], line: string): readonly SentFile[] | null {
  const [held, setHeld] = useState<{ line: string; files: readonly SentFile[] } | null>(null);
  // Each change of the line clears the timer, so the host is asked only after 250 ms without
  // typing.
  useEffect(() => {
    if (!sent?.find || !line) return;
    // Clearing the timer doesn't stop a search that has already begun; this flag keeps its late
    // answer from replacing a newer one.
    let isCurrent = true;
    const timer = setTimeout(async () => {
      try {
        const files = await sent.find!(line);
        if (isCurrent && files) setHeld({ line, files });
      } catch (error) {
        // Only the length of the line goes into the log, not what the person typed.
        log.warn('[sent] not found', { code: errCode(error), len: line.length });
      }
    }, PAUSE_MS);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [sent, line]);
  // An answer held for "ben last week" gives null as soon as the line reads "ben last weeks", so
  // old files don't stand under new words.
  return held?.line === line ? held.files : null;
}

export function SentFiles({ t, mine, files }: SentFilesProps): ReactNode {
  // Whoever renders this must know that the host has `sent`; the rows rely on it too.
  const sent = mine.sent!;
  return (
    <section className="sm-sent" aria-label={t('teammate.sent.title')} data-testid="sent-files">
      <h3>{t(files.length > 0 ? 'teammate.sent.title' : 'teammate.sent.none')}</h3>
      {files.map((file) => (
        <SentRow key={file.id} t={t} mine={mine} file={file} />
      ))}
      <KeepCopies t={t} sent={sent} />
    </section>
  );
}

function SentRow({ t, mine, file }: Pick<SentFilesProps, 't' | 'mine'> & { file: SentFile }): ReactNode {
  const { id, ref, name, sentAt, to } = file;
  const { statusKey, statusVars, tone, actions } = sentRowView(file);
  // Null while the list is closed. Each opening reads the versions again, and closing asks the
  // host nothing.
  const [versions, setVersions] = useState<readonly SentVersion[] | null>(null);
  const { open, versions: readVersions } = mine.sent!;
  // `actions` sets which buttons may appear and in what order; an action without an entry here
  // gets none. The versions need `open` as well, because their own buttons call it, and more than
  // one version, since a single one would only repeat the row.
  const acts: Partial<Record<SentAction, () => Promise<void>>> = {
    ...(open && { openSent: () => open(id) }),
    openNow: () => mine.view(ref),
    ...(open &&
      readVersions &&
      file.versions > 1 && { versions: async () => setVersions(versions ? null : await readVersions(id)) }),
  };
  return (
    <div className="sm-sent-row" data-tone={tone}>
      <FamilyGlyph family={kindFamily('', name)} size={20} />
      <span className="sm-row-text">
        <strong dir="auto">{name}</strong>
        <small>{t('teammate.sent.to', { name: to, day: (locale: string) => sentDay(sentAt, locale) })}</small>
        <small>{t(statusKey, statusVars)}</small>
      </span>
      {actions.map((action) => {
        const act = acts[action];
        return (
          act && (
            <Button
              key={action}
              look="outline"
              aria-expanded={action === 'versions' ? versions !== null : undefined}
              onClick={() => act().catch(failed)}
            >
              {t(`teammate.sent.act.${action}`)}
            </Button>
          )
        );
      })}
      {versions && (
        <ul className="sm-sent-versions">
          {versions.map((one) => (
            <li key={one.id}>
              <span>
                {t('teammate.sent.to', {
                  name: one.to,
                  // With hour and minute, so that versions sent on one day can be told apart.
                  day: (locale: string) => versionMoment(one.sentAt, locale),
                })}
              </span>
              {one.isHere ? (
                <Button onClick={() => open!(one.id).catch(failed)}>{t('teammate.sent.act.openSent')}</Button>
              ) : (
                <small>{t('teammate.sent.versionGone')}</small>
              )}
            </li>
          ))}
        </ul>
      )}
    </div>
  );

  // Serves the row's buttons and those of its versions. The notice is given the file's name, the
  // log only the error's code.
  function failed(error: unknown): void {
    log.warn('[sent] not opened', { code: errCode(error) });
    showToast(openFailureWords(error, t, name), { kind: 'error' });
  }
}

function KeepCopies({ t, sent }: { t: Translate; sent: Sent }): ReactNode {
  const { state, busy, set } = useSentState(sent);
  if (!state) return null;
  return (
    <div className="sm-sent-keep">
      <span>{t('teammate.sent.keep')}</span>
      <Switch
        isOn={state.on}
        label={t('teammate.sent.keep')}
        disabled={busy}
        onChange={async (on) => {
          // `set` answers false instead of throwing, so a refusal has to be told here.
          if (!(await set({ on }))) showToast(t('teammate.sent.notSet'), { kind: 'error' });
        }}
      />
    </div>
  );
}
