// Keeps the model that looks at pictures on its way to the phone while a screen wants it.
import { useEffect } from 'react';
import { useStore } from '../../../core/store.ts';
import { shellPhotosBridge } from '../native/phone-shell.ts';
import { phoneMediaConfig } from '../search/media-config.ts';
import { type ModelKeeper, modelKeeper, NO_MODEL, type PhoneModel } from './model-keeper.ts';

export type { PhoneModel } from './model-keeper.ts';

let keeper: ModelKeeper | null = null;

/** The one of this page. */
export function pageModelKeeper(): ModelKeeper {
  keeper ??= modelKeeper(shellPhotosBridge(), phoneMediaConfig);
  return keeper;
}

export function usePhoneModel(wanted: boolean): PhoneModel {
  const { view, keep } = pageModelKeeper();
  const model = useStore(view);
  useEffect(() => (wanted ? keep() : undefined), [wanted, keep]);
  return wanted ? model : NO_MODEL;
}
