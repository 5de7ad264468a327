// The first run on a phone: being told when somebody asks, the phone's own photos, people who are here already, and a first
// thing to find. It offers only what this phone can do.
import { type ReactNode, useEffect, useState } from 'react';
import { lazyNamed } from '../../../core/host/lazy-named.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { registerNativePush } from '../../../core/phone/push.ts';
import { shellPlatform } from '../../../core/phone/share-and-touch.ts';
import { apiCall } from '../../../core/service/api-client.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { Translate } from '../../../core/words/translate.ts';
import { OnboardingSheet } from '../../onboarding/layer/onboarding-sheet.tsx';
import { AskPicture, FoundPicture, SearchPicture } from '../../onboarding/pictures/scenes.tsx';
import { StepPage } from '../../onboarding/steps/step-page.tsx';
import { boxDraft } from '../../thread/composer/drafts.ts';
import type { LayerProps } from '../../thread/extensions/extension.ts';
import { nativeBridge } from '../native/capabilities.ts';
import { briefly } from '../native/phone-log.ts';
import { registerRichPush } from '../native/phone-service.ts';
import { shellPhotosBridge } from '../native/phone-shell.ts';
import { phonePhotos } from '../search/photos-access.ts';
import { runPhotoSearch } from '../section/run-photo-search.ts';
import { type FirstAsk, findFirstAsk, tryWords } from './first-ask.ts';
import { FriendsStep } from './friends-step.tsx';
import { Acts } from './pieces.tsx';
import './phone-run.css';
import type { PhoneRunStep } from './phone-steps.ts';

export interface PhoneRunProps extends Pick<LayerProps, 'tm' | 'openThread'> {
  steps: readonly PhoneRunStep[];
  /** The person has one that finds their files. */
  hasComputer: boolean;
  /** "later": the person puts it off. */
  onClose(why: 'later' | 'done'): void;
}

const PhoneBox = lazyNamed(() => import('../first-box/phone-box.tsx'), 'PhoneBox');

const log = createLogger('phone-first-run');

/**
 * Walks through the steps by an index. Each step calls onDone whether it was carried out or
 * skipped, so this component needn't know which. The list was fixed when the run was opened: a
 * permission granted on the way doesn't change the steps or their order.
 */
export function PhoneRun({ tm, openThread, steps, hasComputer, onClose }: PhoneRunProps): ReactNode {
  const { t, locale } = useTranslation();
  const [at, setAt] = useState(0);
  const step = steps[at];
  // After the last step the run closes as done: with three steps, at 2 gives 3 < 3, which is
  // false.
  const next = (): void => (at + 1 < steps.length ? setAt(at + 1) : onClose('done'));
  // Friends are invited from the person's own space: whoever is let into a team reads its pages.
  const own = tm.state.workspaces.find(({ kind }) => kind === 'PERSONAL');
  // Only an element so far: its search starts when it is put on the screen, not while earlier
  // steps are shown. It is used directly or handed to the box as its alternative.
  const firstAsk = (
    <FirstAskStep
      t={t}
      locale={locale}
      onDone={next}
      onTry={(text) => {
        // The text is left as a draft for the person to send. It is set before their own thread is
        // opened, so it is there when the composer comes up.
        boxDraft.set(text);
        openThread?.('self');
        onClose('done');
      }}
    />
  );
  // The first step has nothing to go back to, so it gets null instead of a handler. For the first
  // ask, a phone that can understand its photos gets the box, and others get the plain ask.
  return (
    <OnboardingSheet
      t={t}
      step={step ?? ''}
      onBack={at > 0 ? () => setAt(at - 1) : null}
      onLater={() => onClose('later')}
    >
      {step === 'notify' && <NotifyStep t={t} hasComputer={hasComputer} onDone={next} />}
      {step === 'photos' && <PhotosStep t={t} onDone={next} />}
      {step === 'friends' && (
        <FriendsStep t={t} locale={locale} team={own ? { id: own.id } : null} onDone={next} />
      )}
      {step === 'first-ask' &&
        (phonePhotos(shellPhotosBridge()).can.understood() ? (
          <PhoneBox t={t} locale={locale} onDone={next} wait={<Looking t={t} />} otherwise={firstAsk} />
        ) : (
          firstAsk
        ))}
    </OnboardingSheet>
  );
}

interface StepProps {
  t: Translate;
  onDone(): void;
}

/**
 * Asks for notifications and goes on. A refusal isn't held against the person: the run moves to
 * the next step all the same.
 */
function NotifyStep({ t, hasComputer, onDone }: StepProps & { hasComputer: boolean }): ReactNode {
  const [isBusy, setBusy] = useState(false);
  const go = async (): Promise<void> => {
    // Not set back, because onDone takes this step off the screen; until then it marks the button
    // as busy while the system's question is open.
    setBusy(true);
    // Rich notifications build on the permission, so they are registered only once it is granted.
    if ((await registerNativePush()) === 'granted') await registerRichPush(apiCall, nativeBridge);
    onDone();
  };
  return (
    <>
      <StepPage
        picture={<AskPicture />}
        title={t('teammatePhone.notify.title')}
        line={t(hasComputer ? 'teammatePhone.notify.line' : 'teammatePhone.notify.lineAlone')}
      />
      <Acts
        testId="phone-notify"
        busy={isBusy}
        label={t('teammatePhone.notify.go')}
        onGo={() => void go()}
        quiet={t('teammatePhone.run.skip')}
        onQuiet={onDone}
      />
    </>
  );
}

/**
 * Asks for access to the photos. The answer isn't looked at here, and the next step has to cope
 * with either one.
 */
function PhotosStep({ t, onDone }: StepProps): ReactNode {
  const [isBusy, setBusy] = useState(false);
  const go = async (): Promise<void> => {
    setBusy(true);
    // A failure is logged and then treated like an answer, so that a phone that can't ask doesn't
    // hold up the run.
    await phonePhotos(shellPhotosBridge())
      .authorize()
      .catch((error) => log.warn('photos not asked for', { message: briefly(error) }));
    onDone();
  };
  return (
    <>
      <StepPage
        picture={<SearchPicture />}
        title={t('teammatePhone.photos.title')}
        line={t('teammatePhone.photos.line')}
      />
      <Acts
        testId="phone-photos"
        busy={isBusy}
        label={t('teammatePhone.photos.go')}
        onGo={() => void go()}
        quiet={t('teammatePhone.run.skip')}
        onQuiet={onDone}
      />
    </>
  );
}

/**
 * The limit of hits for a search. It is also passed to findFirstAsk, where a full result means
 * that there may be more, so the two uses have to stay the same number.
 */
const MOST = 60;

/** Goes by itself when nothing is found: there would be nothing to try. */
function FirstAskStep({
  t,
  locale,
  onDone,
  onTry,
}: StepProps & { locale: string; onTry(text: string): void }): ReactNode {
  // Null while the search goes on. Pictures may be fewer than the ask's ids, as some may not load.
  const [found, setFound] = useState<{ ask: FirstAsk; pictures: string[] } | null>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: looked for once, as the step comes.
  useEffect(() => {
    // Without this, an answer that comes after the person went back would still call onDone and
    // move the run on from another step.
    let isLeft = false;
    void lookAround(locale).then((answer) => {
      if (isLeft) return;
      if (answer) setFound(answer);
      else onDone();
    });
    return () => {
      isLeft = true;
    };
  }, []);
  if (!found) return <Looking t={t} />;
  const { ask, pictures } = found;
  // Of 60 hits, the limit, with 42 that fit, "42+" is shown; of 12 hits that all fit, "12".
  const count = `${ask.found}${ask.more ? '+' : ''}`;
  // Without a single thumbnail a drawn picture stands in, so the page isn't left bare. Trying the
  // ask hands its text to the run, while the quiet button simply goes on.
  return (
    <>
      <StepPage
        picture={
          pictures.length === 0 ? (
            <FoundPicture />
          ) : (
            <div className="pf-pictures">
              {pictures.map((picture, at) => (
                <img key={at} src={`data:image/jpeg;base64,${picture}`} alt="" />
              ))}
            </div>
          )
        }
        title={t('teammatePhone.first.title', { text: ask.text })}
        line={t('teammatePhone.first.line', { count })}
      />
      <Acts
        testId="phone-first-ask"
        label={t('teammatePhone.first.go')}
        onGo={() => onTry(ask.text)}
        quiet={t('teammatePhone.run.done')}
        onQuiet={onDone}
      />
    </>
  );
}

/**
 * Shown while the plain ask searches, and also given to the box for its own wait.
 */
function Looking({ t }: Pick<StepProps, 't'>): ReactNode {
  return (
    <p className="pf-looking" role="status">
      {t('teammatePhone.first.looking')}
    </p>
  );
}

/**
 * Finds a first ask and then loads small pictures for it. Null means that neither a word nor a
 * month brought up anything, and the step then goes by itself.
 */
async function lookAround(locale: string): Promise<{ ask: FirstAsk; pictures: string[] } | null> {
  const photos = phonePhotos(shellPhotosBridge());
  const how = { photos, locale, max: MOST, platform: shellPlatform() ?? 'ios', lane: null };
  // The search is never called off from here, so isAlive stays true even when the step is left;
  // the step ignores the late answer instead. No result at all counts as no hits.
  const search = async (query: string) =>
    (await runPhotoSearch({ ...how, query, isAlive: () => true }))?.hits ?? [];
  const ask = await findFirstAsk(search, Date.now(), tryWords(locale), MOST, locale);
  if (!ask) return null;
  // Loaded side by side but kept in the order of the ids. A picture that fails becomes an empty
  // string and is filtered out below, so one failure doesn't lose the whole ask.
  const pictures = await Promise.all(ask.ids.map((id) => photos.thumb(id).catch(() => '')));
  return { ask, pictures: pictures.filter(Boolean) };
}
