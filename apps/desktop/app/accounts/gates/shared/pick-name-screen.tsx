// The page behind the link that a teacher gives to a class: pupils pick their own name, and the page opens.

import { type ReactNode, useEffect, useRef, useState } from 'react';
import type { PickInfo } from '#shared/service/gates.ts';
import { displayFaceMode, STREAM_THEME_CSS, warmStreamFonts } from '../../../core/kit/type/stream-theme.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { useAnswer } from '../../../core/service/use-answer.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { GIVE_CSS } from '../../../publishing/classes/give-css.ts';
import { needsSystemFace } from '../../../publishing/classes/needs-system-face.ts';
import { leaveFor } from '../gate-ways.ts';
import { codeFromPath, pickName, readClass } from './class-pick.ts';

/**
 * Lets a pupil open a page by picking a name, without signing in. The class code comes from the
 * address and readClass turns it into the list of names, with a waiting state and a message when
 * that fails. A press goes through pickName, whose answer makes the browser leave for the page,
 * takes the list away, or puts a notice above it. All of these states are drawn inside Frame,
 * which also chooses the typeface.
 */
const log = createLogger('PickName');

export function PickNameScreen(): ReactNode {
  const { t } = useTranslation();
  const code = codeFromPath(location.pathname);
  // While this waits, the answer is undefined; null means that the code is unknown. An address
  // without a code gives null without asking the service.
  const { answer, failure } = useAnswer(
    'pick-name',
    code ?? '',
    async () => (code ? readClass(code) : null),
    t('pickName.failedBody'),
  );
  useEffect(warmStreamFonts, []);
  if (answer === undefined && failure === null) {
    return (
      <Frame>
        <div className="gc-wait" role="status">
          <span className="ds-spinner" aria-hidden="true" />
          <span className="ds-hidden-text">{t('common.loading')}</span>
        </div>
      </Frame>
    );
  }
  if (answer) return <Names code={code} given={answer} />;
  // What is left here is a null answer or a failed load. Only null says that the code is wrong, so
  // a broken connection doesn't send a pupil back for another link.
  const isUnknown = answer === null;
  return (
    <Frame title={t(isUnknown ? 'pickName.unknownTitle' : 'pickName.failedTitle')}>
      <p className="gc-lede">{t(isUnknown ? 'pickName.unknownBody' : 'pickName.failedBody')}</p>
    </Frame>
  );
}

function Names({ code, given }: { code: string; given: PickInfo }): ReactNode {
  const { t } = useTranslation();
  // The loaded class is only the starting value. Closing changes this copy, while the title, class
  // and teacher are still read from what was given.
  const [{ closed, students }, setInfo] = useState(given);
  const [picking, setPicking] = useState<string | null>(null);
  const [trouble, setTrouble] = useState<'limited' | 'error' | null>(null);
  // A ref changes at once. The state would still hold its old value for a second press that comes
  // before the next render.
  const isSending = useRef(false);

  const pick = async (ref: string): Promise<void> => {
    if (isSending.current) return;
    isSending.current = true;
    setPicking(ref);
    setTrouble(null);
    try {
      const answer = await pickName(code, ref);
      // The name stays marked until the page takes this one's place.
      if (answer.kind === 'opened') return leaveFor(answer.address);
      // A closed page loses its names along with the flag, so the list can't be pressed again.
      // After too many tries the names stay and can be picked once more.
      if (answer.kind === 'closed') setInfo((info) => ({ ...info, closed: true, students: [] }));
      else setTrouble('limited');
    } catch (error) {
      log.warn('[pick] failed', error);
      setTrouble('error');
    }
    // Reached after every outcome but an opened page. That one returns earlier and keeps the lock,
    // so no second name can be picked while the browser is leaving.
    isSending.current = false;
    setPicking(null);
  };
  // Missing parts leave no stray dot: "7b" without a teacher gives "7b", not "7b · ".
  const over = [given.className, given.teacher].filter(Boolean).join(' · ');
  return (
    <Frame over={over} title={given.title}>
      <p className="gc-lede" role={closed ? 'status' : undefined}>
        {t(closed ? 'pickName.closed' : 'pickName.lede')}
      </p>
      {trouble && (
        <p className="gc-notice" role="alert">
          {t(`pickName.${trouble}`)}
        </p>
      )}
      {!closed && (
        <ul className="gc-names">
          {students.map(({ ref, name }) => (
            <li key={ref}>
              <button
                type="button"
                className="gc-name"
                data-display={needsSystemFace(name) ? 'system' : undefined}
                aria-busy={picking === ref || undefined}
                aria-disabled={(picking !== null && picking !== ref) || undefined}
                onClick={() => void pick(ref)}
              >
                <span dir="auto">{name}</span>
                {picking === ref && <span className="ds-spinner" aria-hidden="true" />}
              </button>
            </li>
          ))}
        </ul>
      )}
    </Frame>
  );
}

function Frame(props: { over?: string; title?: string; children: ReactNode }): ReactNode {
  const { locale } = useTranslation();
  const { over, title, children } = props;
  // Either reason is enough: a language that uses the system face, or a title that needs it even
  // where the language does not.
  const isSystem = displayFaceMode(locale) === 'system' || needsSystemFace(title ?? '');
  return (
    <main className="gss-root gc-page" data-display={isSystem ? 'system' : 'stream'} data-testid="pick-name">
      <style>{STREAM_THEME_CSS + GIVE_CSS}</style>
      <div className="gc-column">
        {over && <p className="gc-over">{over}</p>}
        {title && <h1 className="gss-head">{title}</h1>}
        {children}
      </div>
    </main>
  );
}
