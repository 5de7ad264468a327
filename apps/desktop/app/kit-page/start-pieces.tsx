/*
 * Shows the screens for signing in, for a start that fails and for a crash, with callbacks that
 * are answered on the page itself.
 */
import type { ReactNode } from 'react';
import { CrashScreen } from '../core/boot/crash.tsx';
import { BootUnreachable } from '../core/boot/service-unreachable.tsx';
import { ShellUpdate } from '../core/boot/shell-update.tsx';
import { showToast } from '../core/kit/notices/notices.ts';
import { pause } from '../core/pause.ts';
import { SignInPage } from '../shell/session/sign-in-page.tsx';

/** With the development service behind the page, ada@lumivex.test signs in with any password. */
export function SignInPiece(): ReactNode {
  return <SignInPage onSignedIn={() => showToast('Signed in.', { kind: 'success' })} />;
}

/**
 * Retry hands back the promise of a pause, so the screen has something to wait for. Both ways out
 * of the crash screen resolve to `false` and leave the page where it is.
 */
export function StartPieces(): ReactNode {
  return (
    <>
      <BootUnreachable onRetry={() => pause(1500)} />
      <ShellUpdate />
      <CrashScreen
        message="Cannot read properties of undefined (reading 'title')"
        onReload={async () => false}
        onHome={async () => false}
      />
    </>
  );
}
