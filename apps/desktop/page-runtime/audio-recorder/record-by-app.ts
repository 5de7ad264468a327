/** What strangers have written has no microphone. The app records for it after a press, shows that it does, and hands the sound over. */

import { recordSound, type SoundRecording } from '#shared/frame/dom/record-sound.ts';
import type { FrameToHost, RecorderNews } from '#shared/frame/frame-channels.ts';
import { frameEnvelope, isFrameEnvelope, shellOriginFor } from '#shared/frame/frame-envelope.ts';

/** Only browsers that can take the microphone from a page know it. */
type WithPolicy = Document & { featurePolicy?: { allowsFeature(name: string): boolean } };

export function recordHere(): Promise<SoundRecording> {
  const isShutOff = (document as WithPolicy).featurePolicy?.allowsFeature('microphone') === false;
  const app = shellOriginFor(location.origin);
  return isShutOff && location.ancestorOrigins?.[0] === app ? recordByApp(app) : recordSound();
}

function recordByApp(targetOrigin: string): Promise<SoundRecording> {
  const say = (channel: keyof FrameToHost) =>
    parent.postMessage(frameEnvelope(channel, []), { targetOrigin, includeUserActivation: true } as object);
  return new Promise((begun, refuse) => {
    const { promise: sound, resolve: done } = Promise.withResolvers<Blob>();
    const over = new AbortController();
    const hear = ({ source, origin, data }: MessageEvent) => {
      if (
        source !== parent ||
        origin !== targetOrigin ||
        !isFrameEnvelope(data) ||
        data.channel !== 'recorder:told'
      )
        return;
      const news = data.args[0] as RecorderNews;
      if ('isOn' in news) return begun({ stop: () => say('recorder:stop'), sound });
      over.abort();
      if ('sound' in news) done(news.sound);
      else refuse(new DOMException('The app records nothing', news.why));
    };
    addEventListener('message', hear, { signal: over.signal });
    say('recorder:record');
  });
}
