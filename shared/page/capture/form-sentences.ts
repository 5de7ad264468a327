// What a form says about its answers, in English. The other languages come with the pages' data runtime.
export const FORM_SENTENCES = {
  sent: 'Sent. Thank you!',
  empty: 'Nothing is filled in yet.',
  failed: 'This could not be sent. Your answers are still here: please try again.',
  closed: 'This could not be sent: no more answers are taken here.',
};
