// The steps that tell something and want no more than a nod.
import type { ReactNode } from 'react';
import { thisDesktopOs } from '../../summon/folders/browser/first-screen-facts.ts';
import { BackToAppLink, OS_NAME } from '../../thread/screen/back-to-app-link.tsx';
import {
  AskPicture,
  FacesPicture,
  InvitePicture,
  QuestionPicture,
  TogetherPicture,
} from '../pictures/scenes.tsx';
import { StepFoot, StepPage, type StepProps } from './step-page.tsx';

/** The Mac asks whether the program may read its own keys. */
export function KeychainStep({ t, end }: StepProps): ReactNode {
  // The same word goes into the picture and into the line as `button`, so the text names exactly
  // the button that is drawn.
  const [no, yes] = [t('tmo.keychain.no'), t('tmo.keychain.yes')];
  return (
    <>
      <StepPage
        picture={<QuestionPicture no={no} yes={yes} />}
        title={t('tmo.keychain.title')}
        line={t('tmo.keychain.line', { button: yes })}
      />
      <StepFoot go={t('tmo.continue')} onGo={() => end()} />
    </>
  );
}

/**
 * It takes no `end`, because the way on is `signIn`, which leaves the page.
 */
export function SignInStep({ t }: StepProps): ReactNode {
  return (
    <>
      <StepPage picture={<TogetherPicture />} title={t('tmo.signin.title')} line={t('tmo.signin.line')} />
      <StepFoot go={t('tmo.signin.go')} onGo={signIn} />
    </>
  );
}

/** Whoever has been invited signs in first: the invitation is used by who they are then. */
export function InviteStep({ t }: StepProps): ReactNode {
  return (
    <>
      <StepPage picture={<InvitePicture />} title={t('tmo.invite.title')} line={t('tmo.invite.line')} />
      <StepFoot go={t('tmo.invite.go')} onGo={signIn} />
    </>
  );
}

function signIn(): void {
  // Path and query are both kept, so that whatever the query carries is still there after the
  // login; the hash is not.
  const here = location.pathname + location.search;
  // Without the encoding, an `&` in the address would end `next` early: '/a?x=1&y=2' has to travel
  // as '%2Fa%3Fx%3D1%26y%3D2'.
  location.assign(`/login?next=${encodeURIComponent(here)}`);
}

export function WelcomeStep({ env, t, context, end }: StepProps): ReactNode {
  // Outside the browser this is null and the link is left out. The same happens for a system that
  // `OS_NAME` doesn't list, so the link is drawn only where it has a name to show.
  const os = context.runtime === 'browser' ? thisDesktopOs() : null;
  return (
    <>
      <StepPage picture={<AskPicture />} title={t('tmo.welcome.title')} line={t('tmo.welcome.line')}>
        {os && os in OS_NAME && (
          <div className="tmo-add">
            <BackToAppLink t={env.t} os={os} />
          </div>
        )}
      </StepPage>
      <StepFoot go={t('tmo.welcome.go')} onGo={() => end()} />
    </>
  );
}

/** How colleagues ask, and what their asks look like here. */
export function TeachStep({ t, end }: StepProps): ReactNode {
  // The keys serve as React keys too, so they must stay distinct; their order is the numbering
  // that the person sees.
  return (
    <>
      <StepPage picture={<AskPicture />} title={t('tmo.teach.title')} line={t('tmo.teach.line')}>
        <ol className="tmo-told">
          {['tmo.teach.one', 'tmo.teach.two', 'tmo.teach.three'].map((key) => (
            <li key={key}>{t(key)}</li>
          ))}
        </ol>
      </StepPage>
      <StepFoot go={t('tmo.continue')} onGo={() => end()} />
    </>
  );
}

export function PeopleStep({ t, end }: StepProps): ReactNode {
  // `end` is wrapped and called without arguments, so nothing that `StepFoot` may hand to `onGo`
  // reaches it.
  return (
    <>
      <StepPage picture={<FacesPicture />} title={t('tmo.people.title')} line={t('tmo.people.line')} />
      <StepFoot go={t('tmo.continue')} onGo={() => end()} />
    </>
  );
}
