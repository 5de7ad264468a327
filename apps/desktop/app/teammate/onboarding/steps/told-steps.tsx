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
export function KeychainStep({ ot, end }: StepProps): ReactNode {
  const [no, yes] = [ot('tmo.keychain.no'), ot('tmo.keychain.yes')];
  return (
    <>
      <StepPage
        picture={<QuestionPicture no={no} yes={yes} />}
        title={ot('tmo.keychain.title')}
        line={ot('tmo.keychain.line', { button: yes })}
      />
      <StepFoot go={ot('tmo.continue')} onGo={() => end()} />
    </>
  );
}

export function SignInStep({ ot }: StepProps): ReactNode {
  return (
    <>
      <StepPage picture={<TogetherPicture />} title={ot('tmo.signin.title')} line={ot('tmo.signin.line')} />
      <StepFoot go={ot('tmo.signin.go')} onGo={signIn} />
    </>
  );
}

/** Whoever has been invited signs in first: the invitation is used by who they are then. */
export function InviteStep({ ot }: StepProps): ReactNode {
  return (
    <>
      <StepPage picture={<InvitePicture />} title={ot('tmo.invite.title')} line={ot('tmo.invite.line')} />
      <StepFoot go={ot('tmo.invite.go')} onGo={signIn} />
    </>
  );
}

function signIn(): void {
  const here = location.pathname + location.search;
  location.assign(`/login?next=${encodeURIComponent(here)}`);
}

export function WelcomeStep({ env, ot, context, end }: StepProps): ReactNode {
  const os = context.runtime === 'browser' ? thisDesktopOs() : null;
  return (
    <>
      <StepPage picture={<AskPicture />} title={ot('tmo.welcome.title')} line={ot('tmo.welcome.line')}>
        {os && os in OS_NAME && (
          <div className="tmo-add">
            <BackToAppLink t={env.t} os={os} />
          </div>
        )}
      </StepPage>
      <StepFoot go={ot('tmo.welcome.go')} onGo={() => end()} />
    </>
  );
}

/** How colleagues ask, and what their asks look like here. */
export function TeachStep({ ot, end }: StepProps): ReactNode {
  return (
    <>
      <StepPage picture={<AskPicture />} title={ot('tmo.teach.title')} line={ot('tmo.teach.line')}>
        <ol className="tmo-told">
          {['tmo.teach.one', 'tmo.teach.two', 'tmo.teach.three'].map((key) => (
            <li key={key}>{ot(key)}</li>
          ))}
        </ol>
      </StepPage>
      <StepFoot go={ot('tmo.continue')} onGo={() => end()} />
    </>
  );
}

export function PeopleStep({ ot, end }: StepProps): ReactNode {
  return (
    <>
      <StepPage picture={<FacesPicture />} title={ot('tmo.people.title')} line={ot('tmo.people.line')} />
      <StepFoot go={ot('tmo.continue')} onGo={() => end()} />
    </>
  );
}
