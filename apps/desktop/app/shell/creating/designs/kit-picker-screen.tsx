// The gallery of designs over everything else: for a new document or presentation, which is named and made here, or for a build that
// waits for its design.
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { quietInputClass } from '../../../core/kit/dialogs/quiet-dialog.tsx';
import type { OverlayProps } from '../../../core/overlays/known-screens.ts';
import { useStore } from '../../../core/store.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { activeWorkspace } from '../../../core/workspace/active-workspace.ts';
import { useShownWorkspaceName } from '../../../core/workspace/workspace-name.ts';
import { FLOW_PROFILES, nameActions } from '../../../create/doors/flow-profiles.ts';
import type { KitChoice } from '../../../create/gallery/gallery-state.ts';
import { TemplateKitPicker } from '../../../create/picker/template-kit-picker.tsx';
import { endFlowRun, recordFlowAction, startFlowRun } from '../../../create/run-log/run-log.ts';
import { untitledLabel } from '../../../drive/files/new-file.ts';
import { destinationLabel } from '../../files/new-item/item-destinations.ts';
import { keepLettersFor } from '../../open-page/written-ahead.ts';
import { guardCreate } from '../../session/guests/guard-create.ts';
import { createFlow, setFlow } from '../flow/flow-state.ts';
import { gallery } from './design-gallery.ts';
import { createFromKit, type KitKind } from './make-from-kit.ts';

/**
 * Shows the design gallery in one of two ways, decided by whether `kind` is set. With a kind, the
 * person names a page and it is made from here; without one, the choice goes back to the caller
 * through `onChosen`. Both rely on `useOffer`, which starts the gallery on mount, cancels it on
 * unmount and returns the `kitPicker` state of the shared `createFlow` store for drawing. A choice
 * travels from the gallery through `useOffer` to `make` or to `choose`.
 */
export type KitPickerRequest = { folderPath: string } & (
  | { kind: KitKind }
  | {
      kind?: undefined;
      title: string;
      visualFormat?: string;
      /** Null when the person has closed the gallery. */
      onChosen(choice: KitChoice | null): void;
    }
);

export function KitPickerScreen({ about, onClose }: OverlayProps<KitPickerRequest>): ReactNode {
  return about.kind ? (
    <NewFromKit kind={about.kind} folderPath={about.folderPath} onClose={onClose} />
  ) : (
    <DesignForBuild {...about} onClose={onClose} />
  );
}

function NewFromKit(props: { kind: KitKind; folderPath: string; onClose(): void }): ReactNode {
  const { kind, folderPath, onClose } = props;
  const words = useTranslation();
  const { t } = words;
  const workspace = useStore(activeWorkspace);
  const label = useShownWorkspaceName(workspace?.name ?? workspace?.slug ?? '');
  const format = kind === 'deck-template' ? 'presentation' : 'document';
  // Worked out on the first render only, so a later render with other words does not overwrite
  // what has been typed.
  const [name, setName] = useState(() => untitledLabel(t, format === 'presentation' ? 'deck' : 'document'));
  const [isMaking, setMaking] = useState(false);
  // A ref, because the cleanup below runs from an old closure: a state value captured there would
  // still be false after the page was made.
  const hasMade = useRef(false);
  // One flow run lasts as long as the screen is mounted for this kind. Leaving without a page
  // records 'gallery_cancel' and ends the run as 'abandoned'; once a page was made it ends as
  // 'completed'.
  useEffect(() => {
    startFlowRun(kind, activeWorkspace.get()?.id);
    return () => {
      if (!hasMade.current) recordFlowAction('gallery_cancel');
      endFlowRun(hasMade.current ? 'completed' : 'abandoned');
    };
  }, [kind]);

  /** A guest may be asked for an account first; the gallery stays until the page is there. */
  const make = (choice: KitChoice | null): void => {
    const context = { name: name.trim(), kit: choice };
    // Drops a choice that comes while a page is being made, and one for which 'create' is not the
    // first action that the profile gives for this trimmed name and kit.
    if (isMaking || nameActions(FLOW_PROFILES[kind]!, context)[0]?.id !== 'create') return;
    guardCreate(async (placeNow) => {
      setMaking(true);
      const makePage = () => createFromKit(placeNow(folderPath), name, kind, choice, words);
      hasMade.current = (await keepLettersFor(makePage, { hasWords: choice !== null })) !== null;
      if (hasMade.current) onClose();
      else setMaking(false);
    }, 'templates');
  };
  // With `withBlank`, a null choice means an empty page, so `make` goes on with it. In
  // `DesignForBuild` null means that no design was chosen.
  const state = useOffer({
    folderPath,
    visualFormat: format,
    withBlank: true,
    onChosen: make,
    onNone: onClose,
  });
  return (
    <TemplateKitPicker
      state={state}
      visualFormat={format}
      heading={t(`templatePicker.heading.${format}`)}
      useLabel={t(isMaking ? 'templatePicker.creating' : 'templatePicker.create')}
      busy={isMaking}
      incomplete={!name.trim()}
      onClose={onClose}
      more={
        <label className="tk-naming">
          <span>{t('templatePicker.name')}</span>
          <input
            className={quietInputClass}
            autoComplete="off"
            dir="auto"
            value={name}
            onFocus={(event) => event.target.select()}
            onChange={(event) => setName(event.target.value)}
          />
          <span>{t('templateGallery.place', { place: destinationLabel(folderPath, label) })}</span>
        </label>
      }
    />
  );
}

function DesignForBuild(
  props: Extract<KitPickerRequest, { kind?: undefined }> & { onClose(): void },
): ReactNode {
  const { folderPath, title, visualFormat, onChosen, onClose } = props;
  const { t } = useTranslation();
  // Holds the caller's callback until its first use and null afterwards, so `onChosen` is not
  // called again: after a design was chosen, the null that the unmount sends finds nothing to
  // call.
  const answer = useRef<((choice: KitChoice | null) => void) | null>(onChosen);
  const settle = (choice: KitChoice | null): void => {
    answer.current?.(choice);
    answer.current = null;
  };
  const latest = useRef(settle);
  latest.current = settle;
  // However the screen goes away, the build that waits gets an answer; without this it would hear
  // nothing when the gallery is closed.
  useEffect(() => () => latest.current(null), []);
  const choose = (choice: KitChoice | null): void => {
    onClose();
    settle(choice);
  };
  const state = useOffer({ folderPath, title, visualFormat, onChosen: choose, onNone: onClose });
  return (
    <TemplateKitPicker
      state={state}
      visualFormat={visualFormat}
      heading={t('templatePicker.heading.build')}
      useLabel={t('templatePicker.use')}
      onClose={onClose}
    />
  );
}

/** Fetches the popular designs when the gallery opens. `onNone`: there are none, which the person is told. */
function useOffer(about: {
  folderPath: string;
  title?: string;
  visualFormat?: string;
  withBlank?: boolean;
  onChosen(choice: KitChoice | null): void;
  onNone(): void;
}) {
  const { folderPath, title, visualFormat, withBlank } = about;
  const { locale } = useTranslation();
  const state = useStore(createFlow, ({ kitPicker }) => kitPicker);
  // The callbacks are read through this ref and kept out of the effect's dependencies. They are
  // new functions on each render of the parent, so depending on them would cancel the gallery and
  // fetch again at every letter typed into the name.
  const latest = useRef(about);
  latest.current = about;
  useEffect(() => {
    // Turns false before `gallery.cancel()` runs, so neither an answer caused by cancelling nor
    // one that arrives late, say for the previous folder, reaches the screen.
    let isOpen = true;
    const onChosen = (choice: KitChoice | null) => {
      if (!isOpen) return;
      // The store tells two cases apart: with `kitPicker` set, the gallery was on show and the
      // answer counts, null included. With it null there was nothing to choose from, and `onNone`
      // closes the screen.
      if (createFlow.get().kitPicker) latest.current.onChosen(choice);
      else latest.current.onNone();
    };
    const options = { title, visualFormat, withBlank, language: locale, manual: true, browse: true };
    void gallery.offerPopular(folderPath, { ...options, onChosen });
    return () => {
      isOpen = false;
      gallery.cancel();
      setFlow({ kitPicker: null });
    };
  }, [folderPath, title, visualFormat, withBlank, locale]);
  return state;
}
