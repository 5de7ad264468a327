// Asks a visitor whether a service may count what is used. It asks by itself where it has to, and again whenever the person
// wants to see the question.
import {
  type ReactNode,
  type RefObject,
  useCallback,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import {
  CONSENT_BANNER_INSET_VAR,
  COOKIE_CHOICES_REQUESTED_AT_LOAD,
  OPEN_COOKIE_CHOICES_EVENT,
  setConsentBannerUp,
} from '../../core/consent/cookie-choices.ts';
import {
  type CookieChoice,
  gpcOptsOutNow,
  needsConsentPrompt,
  recordConsent,
} from '../../core/consent/cookies.ts';
import { resolveConsentRegion, useConsentRegion, usesUsPrivacyChoices } from '../../core/consent/region.ts';
import { inLocalWorkspaceView } from '../../core/host/host.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { useDialogA11y } from '../../core/kit/dialogs/dialog-a11y.ts';
import { prefersReducedMotion } from '../../core/kit/movement/reduced-motion.ts';
import { TOAST_AVOID_ATTR, toastObstacles } from '../../core/kit/place/toast-lift.ts';
import { createLogger } from '../../core/log/logger.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import './cookie-consent.css';
import { watchTyping } from './typing-watch.ts';

const POLICY_HREF = '/privacy';
/** As long as its style sheet lets it sink. */
const LEAVES_MS = 220;

const log = createLogger('CookieConsent');

// A banner that is drawn anew on this page doesn't ask again what was answered, also where the answer can't be kept.
let isRequested = COOKIE_CHOICES_REQUESTED_AT_LOAD;
let isAnswered = false;

/** Staff work there; nothing of it is counted. */
export function isConsentFreeSurface(path: string): boolean {
  return /^\/internal\/kelvora(?:\/|$)/.test(path);
}

export function CookieConsent(): ReactNode {
  const region = useConsentRegion();
  const [requested, setRequested] = useState(isRequested);
  const [answered, setAnswered] = useState(isAnswered);
  const [isLeaving, setLeaving] = useState(false);
  const isFree = inLocalWorkspaceView() || isConsentFreeSurface(location.pathname);

  useEffect(() => {
    if (isFree) return;
    void resolveConsentRegion();
    const open = () => setRequested(true);
    window.addEventListener(OPEN_COOKIE_CHOICES_EVENT, open);
    return () => window.removeEventListener(OPEN_COOKIE_CHOICES_EVENT, open);
  }, [isFree]);
  useEffect(() => {
    if (!isLeaving) return;
    const timer = setTimeout(() => setLeaving(false), LEAVES_MS);
    return () => clearTimeout(timer);
  }, [isLeaving]);

  const endRequest = useCallback(() => {
    isRequested = false;
    setRequested(false);
  }, []);
  const choose = (choice: CookieChoice): void => {
    try {
      recordConsent(choice);
    } catch (error) {
      log.error('[cookie-consent] failed to record choice', error);
    }
    isAnswered = true;
    setAnswered(true);
    endRequest();
    setLeaving(!prefersReducedMotion());
  };

  const mustAsk = region !== null && !answered && needsConsentPrompt() && !gpcOptsOutNow();
  if (isFree || !(requested || mustAsk || isLeaving)) return null;
  // What was opened by hand has the keyboard; what comes by itself leaves it where it is.
  return <Banner isAsked={requested} isLeaving={isLeaving} choose={choose} close={endRequest} />;
}

interface BannerProps {
  isAsked: boolean;
  isLeaving: boolean;
  choose(choice: CookieChoice): void;
  close(): void;
}

function Banner({ isAsked, isLeaving, choose, close }: BannerProps): ReactNode {
  const { t } = useTranslation();
  const banner = useRef<HTMLElement>(null);
  const [isTyping, setTyping] = useState(false);
  useEffect(() => watchTyping(setTyping), []);
  useDialogA11y(banner, { enabled: isAsked, onClose: close, initialFocusRef: banner });
  useRoom(banner, !isLeaving && !isTyping);
  return (
    <section
      ref={banner}
      className="lx-consent"
      role={isAsked ? 'dialog' : 'region'}
      aria-modal={isAsked || undefined}
      aria-labelledby="lx-consent-title"
      data-leaving={isLeaving || undefined}
      data-typing={isTyping || undefined}
      data-testid="cookie-consent"
      {...{ [TOAST_AVOID_ATTR]: '' }}
    >
      <h2 id="lx-consent-title">{t(usesUsPrivacyChoices() ? 'consent.privacyTitle' : 'consent.title')}</h2>
      <p>
        {t(gpcOptsOutNow() ? 'consent.bodySignal' : 'consent.body')}{' '}
        <a href={POLICY_HREF} target="_blank" rel="noopener">
          {t('auth.privacyPolicy')}
        </a>
      </p>
      <div className="lx-consent-answers">
        {(['necessary', 'all'] as const).map((choice) => (
          <Button
            key={choice}
            look="outline"
            className="lx-consent-btn"
            testId={`cookies-${choice}`}
            disabled={isLeaving}
            onClick={() => choose(choice)}
          >
            {t(`consent.choice.${choice}`)}
          </Button>
        ))}
      </div>
    </section>
  );
}

/** Lets what stands at the foot of the page make room while the banner is up. */
function useRoom(banner: RefObject<HTMLElement | null>, isUp: boolean): void {
  useLayoutEffect(() => {
    if (!isUp || !banner.current) return;
    setConsentBannerUp(true);
    const measure = () => {
      const { top } = banner.current!.getBoundingClientRect();
      const covered = Math.max(0, Math.round(window.innerHeight - top));
      document.documentElement.style.setProperty(CONSENT_BANNER_INSET_VAR, `${covered}px`);
      toastObstacles.set(toastObstacles.get() + 1);
    };
    const observer = new ResizeObserver(measure);
    observer.observe(banner.current);
    return () => {
      observer.disconnect();
      setConsentBannerUp(false);
      toastObstacles.set(toastObstacles.get() + 1);
    };
  }, [banner, isUp]);
}

export default CookieConsent;
