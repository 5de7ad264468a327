// Joins encoded pictures and their sound to an MP4 that plays while it is still on its way.
import { registerAacEncoder } from '@mediabunny/aac-encoder';
import {
  AudioSample,
  AudioSampleSource,
  canEncodeAudio,
  EncodedPacket,
  EncodedVideoPacketSource,
  FilePathTarget,
  Mp4OutputFormat,
  Output,
} from 'mediabunny';
import type { MonoPcm } from '#shared/motion/sound/mono-pcm.ts';
import type { Size } from '#shared/motion/video/page-routines.ts';
import type { EncodedPictures } from './encode.ts';

export interface Film {
  path: string;
  title: string;
  profile: Size & { fps: number };
  pictures: EncodedPictures;
  sound: MonoPcm;
}

const SOUND_BITRATE = 128_000;
/** Samples that are handed over at once. */
const BLOCK = 2 ** 16;

export async function writeFilm({ path, title, profile, pictures, sound }: Film): Promise<void> {
  // The encoder that comes with the package is only registered where the platform has none for
  // AAC, and before the audio source is put to use.
  if (!(await canEncodeAudio('aac'))) registerAacEncoder();
  // With fastStart 'in-memory' the media data is held in memory until finalize, so that the index
  // can be written ahead of it.
  const output = new Output({
    format: new Mp4OutputFormat({ fastStart: 'in-memory' }),
    target: new FilePathTarget(path),
  });
  const video = new EncodedVideoPacketSource('avc');
  const audio = new AudioSampleSource({ codec: 'aac', bitrate: SOUND_BITRATE });
  output.addVideoTrack(video, { frameRate: profile.fps });
  output.addAudioTrack(audio);
  output.setMetadataTags({ title });
  // Tracks and tags have to be set before start, and samples can only be added after it.
  await output.start();
  await Promise.all([addPictures(video, profile, pictures), addSound(audio, sound)]);
  await output.finalize();
}

async function addPictures(
  video: EncodedVideoPacketSource,
  { width, height, fps }: Film['profile'],
  { codec, description, blocks }: EncodedPictures,
): Promise<void> {
  const decoderConfig: VideoDecoderConfig = {
    codec,
    description,
    codedWidth: width,
    codedHeight: height,
    colorSpace: { primaries: 'bt709', transfer: 'bt709', matrix: 'bt709', fullRange: false },
  };
  // Counts on through all blocks, while sizes and keys are counted within their own block. At 30
  // fps, a second block after 60 pictures starts at 2 s.
  let frame = 0;
  for (const { bytes, sizes, keys } of blocks) {
    const alone = new Set(keys);
    let at = 0;
    for (const [index, size] of sizes.entries()) {
      // A view into the block, not a copy: the pictures lie one after another, and their sizes
      // alone tell where each begins.
      const data = bytes.subarray(at, at + size);
      const packet = new EncodedPacket(data, alone.has(index) ? 'key' : 'delta', frame / fps, 1 / fps);
      // Waiting for each packet keeps them in order and lets the output slow this loop down.
      await video.add(packet, { decoderConfig });
      at += size;
      frame++;
    }
  }
  video.close();
}

async function addSound(audio: AudioSampleSource, { rate, data }: MonoPcm): Promise<void> {
  // Each block starts where the one before ended: at 22,050 samples a second the second one is
  // stamped 65,536 / 22,050, about 2.97 s. The last may be shorter, and without samples nothing is
  // added.
  for (let at = 0; at < data.length; at += BLOCK) {
    const sample = new AudioSample({
      data: data.slice(at, at + BLOCK),
      format: 'f32',
      numberOfChannels: 1,
      sampleRate: rate,
      timestamp: at / rate,
    });
    await audio.add(sample);
    // A sample holds its data until it is closed, so each is let go once it has been added.
    sample.close();
  }
  audio.close();
}
