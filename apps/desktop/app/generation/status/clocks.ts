// Times of a run as texts.

/** "59 s", "1:05", "1:02:05". */
export function formatElapsedTime(seconds: number, suffix: string): string {
  // Rounded down, so a second counts once it is over; negative times become 0.
  const whole = Math.max(0, Math.floor(seconds));
  if (whole < 60) return `${whole}${suffix}`;
  // 3725 seconds give 1 hour, 2 minutes and a rest of "05": "1:02:05".
  const [hours, minutes] = [Math.floor(whole / 3600), Math.floor(whole / 60) % 60];
  const rest = twoDigits(whole % 60);
  return hours ? `${hours}:${twoDigits(minutes)}:${rest}` : `${minutes}:${rest}`;
}

/** "9s", "1:05", "75:00". */
export function formatEtaShort(seconds: number): string {
  // Rounding comes before the choice of form, so 59.6 becomes "1:00" and never "60s".
  const whole = Math.max(0, Math.round(seconds));
  return whole < 60 ? `${whole}s` : `${Math.floor(whole / 60)}:${twoDigits(whole % 60)}`;
}

function twoDigits(count: number): string {
  return String(count).padStart(2, '0');
}
