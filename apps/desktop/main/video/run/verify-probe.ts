// Compares what a probe has found in a finished film with what it was to be.

export interface ProbeExpectation {
  width: number;
  height: number;
  fps: number;
  frames: number;
}

export interface StreamRecord {
  codec_type?: unknown;
  codec_name?: unknown;
  width?: unknown;
  height?: unknown;
  pix_fmt?: unknown;
  r_frame_rate?: unknown;
  nb_frames?: unknown;
  duration?: unknown;
  color_space?: unknown;
}

/** Every difference in a few words; none when the film is as it was to be. */
export function verifyProbe(record: string, { width, height, fps, frames }: ProbeExpectation): string[] {
  // JSON such as null also parses, so everything below reads it with optional chaining and ends at
  // 'no video stream'.
  let probed: { streams?: unknown; format?: { duration?: unknown } } | null;
  try {
    probed = JSON.parse(record);
  } catch {
    return ['probe unreadable'];
  }
  // Object() turns a null or plain entry into an object, so that taking codec_type out of it can't
  // throw.
  const streams: StreamRecord[] = Array.isArray(probed?.streams) ? probed.streams.map(Object) : [];
  const video = streams.find(({ codec_type }) => codec_type === 'video');
  const audio = streams.find(({ codec_type }) => codec_type === 'audio');
  if (!video) return ['no video stream'];
  const problems: string[] = [];
  // Notes a problem and goes on, so that one call lists all differences; only a missing stream
  // ends the check early.
  const expect = (isRight: boolean, problem: string) => isRight || problems.push(problem);

  const { codec_name: codec, pix_fmt: pixels, color_space: colours, r_frame_rate: rate } = video;
  expect(codec === 'h264', `video codec ${codec}`);
  expect(video.width === width && video.height === height, `size ${video.width}x${video.height}`);
  expect(pixels === 'yuv420p', `pixel format ${pixels}`);
  expect(!colours || colours === 'bt709', `colour space ${colours}`);
  // An unreadable rate is NaN here, and as no comparison with NaN holds, it is reported.
  expect(Math.abs(rateOf(rate) - fps) <= 0.01, `frame rate ${rate}`);
  const count = numberOf(video.nb_frames);
  // A probe without a frame count passes; otherwise one frame more or less is allowed.
  expect(count === null || Math.abs(count - frames) <= 1, `frames ${count} ≠ ${frames}`);
  const long = numberOf(video.duration) ?? numberOf(probed?.format?.duration);
  // One and a half frames of leeway: 300 frames at 30 fps may last 9.95 to 10.05 s. The 1e-9 takes
  // up rounding in the division.
  const isRightLength = long === null || Math.abs(long - frames / fps) <= 1.5 / fps + 1e-9;
  expect(isRightLength, `video duration ${long}`);
  if (!audio) return [...problems, 'no audio stream'];
  expect(audio.codec_name === 'aac', `audio codec ${audio.codec_name}`);
  const heard = numberOf(audio.duration);
  // Only sound that ends more than 0.05 s before the pictures counts; longer sound passes.
  expect(heard === null || heard >= frames / fps - 0.05 - 1e-9, `audio ends early (${heard})`);
  return problems;
}

function numberOf(value: unknown): number | null {
  // A blank string stays a string and so becomes null, where Number('') would make it 0.
  const number = typeof value === 'string' && value.trim() ? Number(value) : value;
  return typeof number === 'number' && Number.isFinite(number) ? number : null;
}

/** Not a number for anything but a fraction of two numbers. */
function rateOf(rate: unknown): number {
  // "30000/1001" gives about 29.97, while "0/0", "30" and "1/2/3" all give NaN.
  const [above, below, ...more] = String(rate).split('/').map(numberOf);
  return above && below && !more.length ? above / below : Number.NaN;
}
