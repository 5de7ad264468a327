// Records what somebody says. The microphone is asked for at once, and let go as soon as the recording ends.

export interface SoundRecording {
  stop(): void;
  /** Settles when it has ended. */
  sound: Promise<Blob>;
}

export const LONGEST_RECORDING_MS = 120_000;

/** Rejects where there is no microphone, or none is allowed. */
export async function recordSound(): Promise<SoundRecording> {
  const stream = await navigator.mediaDevices.getUserMedia({ audio: true });
  const recorder = new MediaRecorder(stream);
  const parts: Blob[] = [];
  recorder.ondataavailable = ({ data }) => void parts.push(data);
  const stop = () => {
    if (recorder.state !== 'inactive') recorder.stop();
  };
  const ending = setTimeout(stop, LONGEST_RECORDING_MS);
  const sound = new Promise<Blob>((done) => {
    recorder.onstop = () => {
      clearTimeout(ending);
      for (const track of stream.getTracks()) track.stop();
      done(new Blob(parts, { type: recorder.mimeType }));
    };
  });
  recorder.start();
  return { stop, sound };
}
