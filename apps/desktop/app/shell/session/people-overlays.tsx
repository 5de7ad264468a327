// The dialogs about people, over whatever is on screen. Each is loaded when it is first needed.
import { type ReactNode, Suspense } from 'react';
import { JOIN_WORKSPACE } from '../../accounts/gates/joining/join-workspace.ts';
import { type SlugRename, useDisplayNameSync, useSlugRenameRepoint } from '../../core/account/announcements.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { closeOverlay, openOverlays } from '../../core/overlays/open-overlays.ts';
import { getAuthToken } from '../../core/session/auth-token.ts';
import { type CurrentUser, session, signInAgain, updateUser } from '../../core/session/session.ts';
import { useProfileOnReturn, useSignUpEndOnReload } from '../../core/sign-in/sign-up-end.ts';
import { useStore } from '../../core/store.ts';
import { translateStandalone } from '../../core/words/translate.ts';
import { activeWorkspace, allWorkspaces, refreshWorkspaces } from '../../core/workspace/active-workspace.ts';
import { attachments } from '../creating/flow/attachments.ts';
import { followRename } from '../open-page/changes/follow-rename.ts';
import { openFile } from '../open-page/open-file.ts';
import { place } from '../place/place.ts';
import { useGuestEndOfWork } from './guests/end-of-work.ts';
import { convertBioOverlay, guestSave, showProfileStep, verifyCodeOverlay } from './guests/guest-save.ts';
import { signUpAsk } from './guests/sign-up-ask.ts';

const SignUpDialog = lazyNamed(() => import('./guests/sign-up-dialog.tsx'), 'SignUpDialog');
const VerifyCodeOverlay = lazyNamed(
  () => import('../../accounts/confirm/verify-code-overlay.tsx'),
  'VerifyCodeOverlay',
);
const TellUsAboutYouOverlay = lazyNamed(
  () => import('../../accounts/profile/tell-us-about-you-overlay.tsx'),
  'TellUsAboutYouOverlay',
);
const SignInAgain = lazyNamed(() => import('./sign-in-page.tsx'), 'SignInAgain');
const JoinWorkspaceOverlay = lazyNamed(
  () => import('../workspaces/join-workspace-overlay.tsx'),
  'JoinWorkspaceOverlay',
);

const BackToWriting = lazyNamed(() => import('./back-to-writing.ts'), 'BackToWriting');

export function PeopleOverlays(): ReactNode {
  const ask = useStore(signUpAsk);
  const code = useStore(verifyCodeOverlay);
  const profile = useStore(convertBioOverlay);
  const mustSignIn = useStore(signInAgain);
  const isJoining = useStore(openOverlays, (open) => open.has(JOIN_WORKSPACE));
  useSlugRenameRepoint({
    repointOpenFile,
    refreshWorkspaces,
  });
  const user = useStore(session, (now) => now.user);
  const signUpEnd = { user, show: showProfileStep, notifySaved };
  useProfileOnReturn(signUpEnd);
  useSignUpEndOnReload({ ...signUpEnd, open: profile !== null || code?.leadsToProfile === true });
  useGuestEndOfWork({
    // Whoever writes is at the end of the page all the time.
    armed: useStore(place, ({ previewMode }) => previewMode) && user?.isGuest === true,
    uid: user?.id ?? null,
    filePath: useStore(openFile, (file) => file?.filePath ?? null),
    busy: useStore(openOverlays, (open) => open.size > 0) || ask !== null || code !== null || profile !== null,
    offer: () => guestSave.save('post-gen'),
  });
  useDisplayNameSync<CurrentUser>((change) => session.update((now) => ({ ...now, user: change(now.user) })));
  const isAnyOpen = Boolean(ask || code || profile || mustSignIn || isJoining);
  return (
    <Suspense fallback={null}>
      {isAnyOpen && <BackToWriting />}
      {ask && <SignUpDialog ask={ask} />}
      {code && (
        <VerifyCodeOverlay
          key={code.verifyToken}
          {...code}
          bearer={getAuthToken()}
          onEmail={(email) => updateUser((now) => ({ ...now, email }))}
        />
      )}
      {profile && <TellUsAboutYouOverlay onDone={profile.onDone} whileMoving={savingFirst} />}
      {mustSignIn && <SignInAgain onClose={() => signInAgain.set(false)} />}
      {isJoining && <JoinWorkspaceOverlay onClose={() => closeOverlay(JOIN_WORKSPACE)} />}
    </Suspense>
  );
}

/** It comes with the editor. */
async function savingFirst<T>(change: () => Promise<T>): Promise<T> {
  const { whileMoving } = await import('../open-page/saving/while-moving.ts');
  return whileMoving(change);
}

/** What was typed and not saved yet goes along. */
async function repointOpenFile(renames: readonly SlugRename[]): Promise<void> {
  guestSave.rememberRenames(renames);
  giveAddresses(renames);
  for (const { oldSlug, newSlug } of renames) followRename(oldSlug, newSlug);
  const { followPath } = await import('../files/follow-item.ts');
  for (const { oldSlug, newSlug } of renames) followPath(oldSlug, newSlug);
}

/** What is made next is made there, before the workspaces have been read again. */
function giveAddresses(renames: readonly SlugRename[]): void {
  const renamed = <W extends { slug: string }>(workspace: W): W => {
    const rename = renames.find(({ oldSlug }) => oldSlug === workspace.slug);
    return rename ? { ...workspace, slug: rename.newSlug } : workspace;
  };
  allWorkspaces.update((workspaces) => workspaces.map(renamed));
  const here = activeWorkspace.get();
  if (here && renamed(here) !== here) activeWorkspace.set(renamed(here));
  // What is attached to the next request lies there, too.
  const moved = renames.find(({ oldSlug }) => oldSlug === attachments.get().wsSlug);
  if (moved) attachments.update((now) => ({ ...now, wsSlug: moved.newSlug }));
}

function notifySaved(): void {
  showToast(translateStandalone('account.workSaved'), { kind: 'success' });
}
