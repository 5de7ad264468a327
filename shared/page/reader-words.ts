// What the players and the drawn blocks of a page say to whoever reads it, and what the small pages say that have no app around them,
// in English. Each script holds its own words; those of the other languages lie beside the scripts, a small file for each, and only
// readers in that language load it.

export const BLOCK_WORDS = {
  tryAgain: 'Try again',
  bookingsFailed: 'Bookings can’t be taken at the moment.',
  galleryFailed: 'The sites can’t be shown at the moment.',
  galleryEmpty: 'Published sites will show here.',
  liveDataFailed: 'This can’t be shown at the moment.',
  liveDataEmpty: 'Nothing to show at the moment.',
};

export const BOOKING_WORDS = {
  bookingNothing: 'Nothing can be booked here yet.',
  bookingNoTime: 'There is no free time in the next two weeks.',
  bookingWhat: 'What',
  bookingDay: 'Day',
  bookingTime: 'Time',
  bookingName: 'Your name',
  bookingSend: 'Book',
  bookingAllDay: 'All day',
  bookingFee: 'A booking fee of {price} is due.',
  bookingZone: 'Times are those of {place}.',
  bookingLacksTime: 'Choose a time first.',
  bookingLacksName: 'Who is coming? Write your name.',
  bookingTaken: 'This time has just been taken. Choose another one.',
  bookingFailed: 'That didn’t go through. Try again.',
  bookingDone: 'See you soon, {name}',
  bookingChange: 'If you can’t come, or want another time, please tell us.',
  bookingAnother: 'Make another booking',
  bookingList: 'See who has booked',
};

export const RECORDER_WORDS = {
  recorderRecord: 'Record',
  recorderStop: 'Stop',
  recorderPlay: 'Play',
  recorderPause: 'Pause',
  recorderAgain: 'Record again',
  recorderKept: 'Only you can hear this. It is gone when you leave the page.',
  recorderResting: 'Readers of this page can record themselves here.',
  recorderRefused: 'The microphone isn’t allowed here. Allow it in the browser, then press Record again.',
  recorderMissing: 'No microphone was found.',
};

export const PLAYER_WORDS = {
  playerPlay: 'Play',
  playerPause: 'Pause',
  playerPosition: 'Position',
  playerMute: 'Mute the voice',
  playerVoice: 'Let the voice speak',
  playerCaptions: 'Show captions',
  playerNoCaptions: 'Hide captions',
  playerSpeed: 'Speed',
  playerFull: 'Full screen',
};

export const DECK_WORDS = {
  deckPrevious: 'Previous slide',
  deckNext: 'Next slide',
};

/** The page of a link to photos. */
export const PHOTO_LINK_WORDS = {
  linkTitle: 'Photos for you',
  linkTitleFrom: 'Photos from {name}',
  linkFrom: 'From {name}.',
  linkUntil: 'Here until {day}.',
  linkBroken: 'This address isn’t whole. Ask for it again, and copy all of it.',
  linkEnded: 'This link has ended, or was turned off.',
  linkFailed: 'That didn’t work. Look whether you are online, and try again.',
  linkMore: 'Choose more',
  linkAll: 'Choose all',
  linkNone: 'Choose none',
  linkName: 'Your name',
  linkNameHint: 'So that they know who asks',
  linkContact: 'E-mail or phone',
  linkContactHint: 'If you like',
  linkJoin: 'I’d like to join',
  linkJoinTeam: 'I’d like to join {team}',
  linkChoose: 'Choose photos',
  linkGet: 'Get {count}',
  linkAsk: 'Ask for {count}',
  linkSender: 'The sender',
  linkDeclined: '{name} would rather keep these.',
  linkAsked: '{name} is asked. You can close this page, and come back by the same address.',
  linkThere: 'They are here: save those that you want.',
  linkSome: '{there} of {all} are here. The others follow, unless they are too big for a link.',
  linkPhoto: 'Photo {number}',
  linkSave: 'Save',
  linkSavePhoto: 'Save photo {number}',
  linkAgain: 'Try again',
};

/** The window in which files of a Drive are chosen. */
export const DRIVE_PICKER_WORDS = {
  driveTitle: 'Choose from your Drive',
  driveAbout: 'Only what you choose leaves your Drive.',
  driveCancel: 'Cancel',
  driveChoose: 'Choose files',
  driveFetching: 'Fetching…',
  driveNoRequest: 'This window was opened without a request. Close it, and choose again.',
  driveSignIn: 'Sign in first, then choose again.',
  driveFailed: 'Your Drive can’t be reached. Try again.',
  driveNothing: 'None of them could be fetched. Try again.',
};

/** All of them, for whoever translates. */
export const READER_WORDS: Readonly<Record<string, string>> = {
  ...BLOCK_WORDS,
  ...BOOKING_WORDS,
  ...RECORDER_WORDS,
  ...PLAYER_WORDS,
  ...DECK_WORDS,
  ...PHOTO_LINK_WORDS,
  ...DRIVE_PICKER_WORDS,
};

/** The languages that have a file. Readers of others ask for none. */
export const READER_LOCALES: readonly string[] = (
  'es fr de pt vi zh ja ko ar hi ru id tr bn mr ta te ur sw yue it nl pl ro cs el hu sv da fi sk ' +
  'bg hr lt sl lv et nb he is ca ms zh-tw'
).split(' ');

/** Where they lie in the dictionaries. */
export function readerWordKey(word: string): string {
  return `reader.${word}`;
}

/** The file of a language, by its locale code. */
export function readerWordsAddress(locale: string): string {
  return `/static/reader-words/${locale}.json`;
}
