// Opens a finished film again and says what is in it, with the fields that other probers have as well.
import { ALL_FORMATS, FilePathSource, Input } from 'mediabunny';
import type { StreamRecord } from './verify-probe.ts';

/** The record as JSON. */
export async function probeVideoFile(path: string): Promise<string> {
  // A track that isn't found adds no entry instead of failing, so that verifyProbe can name what
  // is missing.
  const input = new Input({ source: new FilePathSource(path), formats: ALL_FORMATS });
  try {
    const streams: StreamRecord[] = [];
    const video = await input.getPrimaryVideoTrack();
    if (video) {
      const codec = await video.getCodec();
      const { averagePacketRate, packetCount } = await video.computePacketStats();
      // A colour space that can't be read, or has no matrix, leaves color_space out of the record.
      // The check accepts a film without that tag, but reports a wrong one.
      const { matrix } = await video.getColorSpace().catch(() => ({ matrix: undefined }));
      // The names follow what verifyProbe compares with: the library's avc has to appear as h264,
      // and the number of packets stands for the number of frames.
      streams.push({
        codec_type: 'video',
        codec_name: codec === 'avc' ? 'h264' : codec,
        width: await video.getDisplayWidth(),
        height: await video.getDisplayHeight(),
        pix_fmt: 'yuv420p',
        r_frame_rate: `${Math.round(averagePacketRate)}/1`,
        nb_frames: String(packetCount),
        duration: String(await video.computeDuration()),
        ...(matrix && { color_space: matrix }),
      });
    }
    const audio = await input.getPrimaryAudioTrack();
    if (audio) {
      const duration = String(await audio.computeDuration());
      streams.push({ codec_type: 'audio', codec_name: await audio.getCodec(), duration });
    }
    return JSON.stringify({ streams, format: { duration: String(await input.computeDuration()) } });
  } finally {
    // Lets go of the file on failure too, as the caller deletes or moves it next.
    input.dispose();
  }
}
