// What the page and the phone's program tell each other of its photos and videos.

/** The filters of a search. Without any, all fits. Times are in milliseconds. */
export interface PhoneAskWire {
  kinds?: ('photo' | 'video' | 'screenshot')[];
  /** 1 to 12. */
  months?: number[];
  windows?: TimeWindow[];
  /** In seconds. */
  dur?: { gt?: number; lt?: number };
  sort?: 'newest' | 'oldest' | 'longest' | 'shortest';
}

export type TimeWindow = [from: number, to: number];

export interface PhoneHit {
  id: string;
  kind: 'photo' | 'video';
  takenAt: number | null;
  /** Of a video, in seconds. */
  duration?: number;
  screenshot?: boolean;
  /** "text", "said", "seen", "heard", "place", and what the page adds: "date", "kind". */
  why: string[];
  score: number;
  /** The moment of a video that fits. */
  atS?: number;
}

export interface PhoneMediaStatus {
  /** "authorized", "limited", "notDetermined", "denied", "restricted" or "unavailable". */
  access: string;
  total: number;
  indexed: number;
  /** False while nothing is being read. */
  reading: boolean;
  ready: boolean;
  /** So many the picture model hasn't looked at. */
  picturesLeft: number;
  /** How far the picture model is. */
  meaning: string;
  /** "hot", "lowPower", "lowBattery" or "model". */
  paused?: string | null;
}

/** A picture or video, as the phone's index knows it. */
export interface PhoneMediaItem {
  id: string;
  /** "video"; anything else is a picture. */
  kind: string;
  /** What is written in it. */
  text: string;
  /** Whether all that is written in it was read. */
  isTextWhole: boolean;
  /** Null when nobody has counted them. */
  faces: number | null;
  /** The frames of a video in which faces were counted, in seconds. */
  countedFrames?: readonly number[];
  /** English words for what it shows. */
  labels: readonly string[];
  screenshot: boolean;
  takenAt: number | null;
}
