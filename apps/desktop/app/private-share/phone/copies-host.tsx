// Private copies on a phone, or in any browser. A computer with the program has them among its own pages.
import type { ReactNode } from 'react';
import { isElectronRuntime } from '../../core/host/host.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { QuietDialog } from '../../core/kit/dialogs/quiet-dialog.tsx';
import type { OverlayProps } from '../../core/overlays/known-screens.ts';
import { setPrivateModeOn } from '../../core/private-mode/switch.ts';
import { session } from '../../core/session/session.ts';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { Coming, ListScreen } from './list-screen.tsx';
import { type CopiesAbout, closePhoneCopies } from './open-copies.ts';

/** Brings half a megabyte along that seals and opens. */
const Copies = lazyNamed(
  () => import('./copies-list.tsx'),
  'Copies',
  () => (
    <ListScreen onClose={closePhoneCopies}>
      <Coming />
    </ListScreen>
  ),
);

export function PhoneCopiesHost({ about, onClose }: OverlayProps<CopiesAbout | null>): ReactNode {
  const user = useStore(session, (now) => now.user);
  if (isElectronRuntime()) return <OpenInApp shareId={about?.id} onClose={onClose} />;
  return user && <Copies key={`${user.id}/${about?.id}`} user={user} wanted={about?.id} onClose={onClose} />;
}

/** On a computer the copies are files of its own workspace. */
function OpenInApp({ shareId, onClose }: { shareId?: string | null; onClose(): void }): ReactNode {
  const { t } = useTranslation();
  const go = () => {
    onClose();
    void setPrivateModeOn(true, shareId ?? undefined);
  };
  return (
    <QuietDialog
      title={t('phoneCopies.title')}
      testId="private-copies-here"
      onClose={onClose}
      footer={
        <Button look="primary" data-autofocus="" onClick={go}>
          {t('phoneCopies.openHere')}
        </Button>
      }
    >
      {t('phoneCopies.areHere')}
    </QuietDialog>
  );
}
