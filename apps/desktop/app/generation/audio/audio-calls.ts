// The calls that write what is to be read aloud, and read it aloud. The doors that lead there need no more than their names.

export const SCRIPT_CALL = 'audio.script';
export const SPEECH_CALL = 'audio.record';
