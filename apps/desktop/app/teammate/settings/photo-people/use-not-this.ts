// Takes faces off a person: they leave the screen first, then the person.
import { useRef, useState } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { pause } from '../../../core/pause.ts';
import type { StepContext } from '../stack/step-context.ts';
import type { FaceRef, PhotoPeopleBridge, PhotoPerson } from './photo-people-bridge.ts';

const LEAVING_MS = 240;
const NONE: ReadonlySet<string> = new Set();
const log = createLogger('teammate');

/**
 * The number comes first, so a colon inside `fileRef` can't make two faces share a key.
 */
export const faceKey = ({ fileRef, face }: FaceRef): string => `${face}:${fileRef}`;

export interface NotThisOptions extends Pick<StepContext, 't' | 'say'> {
  bridge: PhotoPeopleBridge;
  person: PhotoPerson;
}

export function useNotThis({ t, say, bridge, person }: NotThisOptions) {
  const [chosen, setChosen] = useState(NONE);
  const [leaving, setLeaving] = useState(NONE);
  // A ref and not state: a second click before the next render has to see it at once.
  const isRunning = useRef(false);

  async function notThis(): Promise<void> {
    // Chosen keys whose face the person no longer has drop out here.
    const faces = person.faces.filter((face) => chosen.has(faceKey(face)));
    if (faces.length === 0 || isRunning.current) return;
    isRunning.current = true;
    setLeaving(chosen);
    // The bridge is asked after the pause, because its change can take the faces out of the view
    // before they have left the screen.
    await pause(LEAVING_MS);
    try {
      const taken = await bridge.notThis(faces, person.id);
      if (taken) sayTaken(taken.undo);
    } catch (error) {
      log.warn('[people] faces not taken off', { code: errCode(error) });
      say(t('teammate.settings.saveFailed'));
    }
    // Reached after a failure too. Faces that weren't taken off stop leaving, and the person can
    // choose again.
    isRunning.current = false;
    setChosen(NONE);
    setLeaving(NONE);
  }

  function sayTaken(token: string): void {
    const [name] = person.names;
    const words = name
      ? t('teammate.people.person.taken', { name })
      : t('teammate.people.person.notThisUnnamed');
    const undo = () => bridge.undo(token).catch(() => say(t('teammate.settings.saveFailed')));
    say(words, { label: t('common.undo'), onClick: () => void undo() });
  }

  return {
    chosen,
    leaving,
    toggle(face: FaceRef): void {
      // A new set each time: React skips a render for the same object, and `NONE` is shared by
      // every use of the hook.
      const next = new Set(chosen);
      // `delete` answers false when the face wasn't chosen, and then it is added.
      if (!next.delete(faceKey(face))) next.add(faceKey(face));
      setChosen(next);
    },
    notThis,
  };
}
