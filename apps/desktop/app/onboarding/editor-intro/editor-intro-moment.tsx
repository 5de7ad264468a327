// Introduces the editor to whoever has a page open in it: once, and when they rest.
import type { ReactNode } from 'react';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import type { QuietMomentProps } from '../moment-host.ts';
import { useEditorIntro } from './use-editor-intro.ts';

const EditorIntroDialog = lazyNamed(() => import('./editor-intro-dialog.tsx'), 'EditorIntroDialog');

export function EditorIntroMoment({ facts, doors }: QuietMomentProps): ReactNode {
  const { opened, close } = useEditorIntro(facts, EditorIntroDialog);
  return (
    opened && (
      <EditorIntroDialog
        {...opened}
        onClose={close}
        onTry={(feature) => {
          close();
          doors.tryInPage(feature);
        }}
      />
    )
  );
}
