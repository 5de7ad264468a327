// A firm has invited the person by a link: what they accept, and from whom.
import { type ReactNode, useEffect, useState } from 'react';
import type { ConnectLink } from '#shared/asks/askable/connect-link.ts';
import type { ConnectPreview } from '#shared/teammate/records/connections.ts';
import { useIsInFront } from '../../../accounts/gates/in-front.ts';
import { type AcceptVerdict, acceptVerdict } from '../../../core/asks/accept-verdict.ts';
import { forgetConnectLink } from '../../../core/asks/connect-link.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { createLogger } from '../../../core/log/logger.ts';
import { statusOf } from '../../../core/service/network-error.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { Sheet } from '../../settings/sheets/sheet.tsx';
import { firstOf } from '../people/names.ts';
import type { ThreadEnv } from '../thread-env.ts';
import type { ConnectionsClient } from './connections-client.ts';
import './connections.css';

/**
 * The preview and its verdict exist only in 'ready', so nothing can be accepted before it was
 * read. 'done' carries the firm's name itself, as the preview is dropped by then.
 */
type Phase =
  | { is: 'reading' }
  | { is: 'ready'; preview: ConnectPreview; verdict: AcceptVerdict }
  | { is: 'done'; firm: string }
  | { is: 'problem'; what: 'gone' | 'expired' | 'unread' };

export interface AcceptConnectionSheetProps {
  link: ConnectLink;
  conn: Pick<ConnectionsClient, 'preview' | 'accept'>;
  onClose(): void;
  say: ThreadEnv['say'];
}

/**
 * Reads the preview when it opens, judges it against the link's fingerprint and offers to accept
 * only where the verdict allows it. The phase decides both the words and the buttons, and on
 * closing also whether the stored link is forgotten.
 */
export function AcceptConnectionSheet({ link, conn, onClose, say }: AcceptConnectionSheetProps): ReactNode {
  const { t } = useTranslation();
  const [phase, setPhase] = useState<Phase>({ is: 'reading' });
  const [isBusy, setBusy] = useState(false);
  const isInFront = useIsInFront();
  // The effect depends on these two values and not on the link object, so a new object with the
  // same values doesn't read the preview again.
  const { token, fingerprint } = link;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the client is a new one whenever its list is.
  useEffect(() => {
    // An answer that comes after closing, or after the link has changed, must not replace the
    // current phase.
    let isShown = true;
    conn.preview(token).then(
      (preview) => isShown && setPhase({ is: 'ready', preview, verdict: acceptVerdict(preview, fingerprint) }),
      (error) => isShown && setPhase({ is: 'problem', what: problemOf(error) ?? 'unread' }),
    );
    return () => {
      isShown = false;
    };
  }, [token, fingerprint]);

  async function accept(): Promise<void> {
    // The same rule as for showing the button, checked again at the call.
    if (phase.is !== 'ready' || isBusy || !MAY_ACCEPT.includes(phase.verdict)) return;
    const { preview } = phase;
    setBusy(true);
    try {
      const { firm } = await conn.accept(token, preview.inviter, fingerprint);
      // Forgotten as soon as it is accepted, not only on closing: the sheet may go away without
      // `close` being called.
      forgetConnectLink();
      // `||` and not `??`: an empty name falls back to that of the preview as well.
      setPhase({ is: 'done', firm: firm || preview.firm.name });
    } catch (error) {
      const problem = problemOf(error);
      log.warn('[teammate-conn] accept failed', { status: statusOf(error) });
      // A 404 or 410 ends the matter. A 403 for an unconfirmed address keeps the preview but
      // changes the verdict, which takes the accept button away. After other failures the phase
      // stays as it is, so the person can press again.
      if (problem) setPhase({ is: 'problem', what: problem });
      else if (statusOf(error) === 403 && codeOf(error) === 'EmailNotVerified')
        setPhase({ is: 'ready', preview, verdict: 'unverified' });
      else say(t('teammate.conn.failed'));
    }
    setBusy(false);
  }

  /** What can't be accepted any more isn't asked about again. */
  function close(): void {
    const isOver = phase.is === 'done' || (phase.is === 'problem' && phase.what !== 'unread');
    // 'unverified' isn't among them: the address can still be confirmed, so the link is kept. It
    // is also kept when 'ok' or 'connected' is put off until later, and when the preview was
    // 'unread'.
    const isRefused = phase.is === 'ready' && ['mismatch', 'teammates', 'otherEmail'].includes(phase.verdict);
    if (isOver || isRefused) forgetConnectLink();
    onClose();
  }

  const { title, lines } = wordsOf(phase);
  const mayAccept = phase.is === 'ready' && MAY_ACCEPT.includes(phase.verdict);
  // The title and all lines share these values. The inviter's names are known only in 'ready'.
  const about =
    phase.is === 'ready'
      ? {
          name: phase.preview.inviter.displayName,
          first: firstOf(phase.preview.inviter.displayName),
          firm: phase.preview.firm.name,
          role: phase.preview.role ?? '',
        }
      : { firm: phase.is === 'done' ? phase.firm : '' };
  return (
    <Sheet title={t(title, about)} testId="teammate-accept" onClose={close}>
      <div aria-busy={phase.is === 'reading'} className="tt-conn-words" role="status">
        {lines.map((line) => (
          <p key={line}>{t(line, about)}</p>
        ))}
      </div>
      <div className="qd-foot">
        <Button onClick={close}>{t(mayAccept ? 'teammate.conn.accept.later' : 'common.close')}</Button>
        {mayAccept && (
          <Button
            look="primary"
            busy={isBusy}
            disabled={!isInFront}
            testId="teammate-accept-go"
            onClick={accept}
          >
            {t('teammate.conn.accept.go')}
          </Button>
        )}
      </div>
    </Sheet>
  );
}

/**
 * 'connected' may be accepted too, though it has a line of its own instead of the usual question.
 */
const MAY_ACCEPT: readonly AcceptVerdict[] = ['ok', 'connected'];

/**
 * Gives word keys, not words. The problem 'gone' leads to `teammate.conn.accept.gone` with the
 * line `teammate.conn.accept.goneLine`.
 */
function wordsOf(phase: Phase): { title: string; lines: string[] } {
  const words = (name: string, ...lines: string[]) => ({
    title: `teammate.conn.accept.${name}`,
    lines: lines.map((line) => `teammate.conn.accept.${line}`),
  });
  if (phase.is === 'reading') return words('reading');
  if (phase.is === 'done') return words('done', 'doneLine');
  if (phase.is === 'problem') return words(phase.what, `${phase.what}Line`);
  const { verdict, preview } = phase;
  // The key is made from the verdict, 'mismatch' giving `mismatchLine`, so a new verdict needs a
  // line of that name among the words.
  if (verdict !== 'ok') return words('title', `${verdict}Line`);
  return words('title', preview.role ? 'whoAsRole' : 'who', 'decide');
}

/**
 * Null leaves the choice to the caller: reading the preview turns it into 'unread', accepting
 * keeps the sheet open.
 */
function problemOf(error: unknown): 'gone' | 'expired' | null {
  const status = statusOf(error);
  return status === 404 ? 'gone' : status === 410 ? 'expired' : null;
}

/** A refusal's code stands in one of three places. */
function codeOf(error: unknown): unknown {
  // `Object()` turns null and undefined into an empty object, so taking fields from them doesn't
  // throw. With `{ data: { message: { error: 'EmailNotVerified' } } }` the first two places are
  // undefined and the third gives the code.
  const { code, data } = Object(error) as { code?: unknown; data?: unknown };
  const { error: told, message } = Object(data) as { error?: unknown; message?: unknown };
  return code ?? told ?? (Object(message) as { error?: unknown }).error;
}

const log = createLogger('TeammateFirms');
