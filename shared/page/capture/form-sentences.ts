// What a form says about its answers.

/** In English, as a script says it that knows no other language. */
export const FORM_SENTENCES = {
  sent: 'Sent. Thank you!',
  empty: 'Nothing is filled in yet.',
  failed: 'This could not be sent. Your answers are still here: please try again.',
  closed: 'This could not be sent: no more answers are taken here.',
};

/**
 * Taken from the English sentences, so a new sentence there is at once required of
 * formSentencesIn, which won't compile until it returns that one too. The names matter beyond the
 * types: the page's script picks a sentence by sent, empty, failed or closed.
 */
export type FormWords = typeof FORM_SENTENCES;

/** What isn't here is said in English. */
export function formSentencesIn(language: string): FormWords {
  // A page may say that it is written in "constructor".
  if (!Object.hasOwn(WORDS, language)) return FORM_SENTENCES;
  // The sentences are told apart by their place alone. All four are strings, so two that have
  // changed places still compile and would show, for example, the text for a closed form after a
  // failed attempt. The exclamation mark is justified by the check above, which has already turned
  // away languages without a row.
  const [sent, empty, failed, closed] = WORDS[language]!;
  // A translated language gets a new object at each call, whereas the fallback above hands out the
  // shared FORM_SENTENCES itself. A caller should therefore not write to what it gets, or the
  // English words would change for everyone.
  return { sent, empty, failed, closed };
}

/** The language that a tag such as "de-AT" names. */
export function languageNamed(named: string): string {
  // Tags are compared in lower case, and "zh_TW" is taken like "zh-TW". Only the first underscore
  // is replaced, which is enough: what follows the second part is never looked at, so "zh_Hant_TW"
  // becomes "zh-hant_tw" and still matches below.
  const tag = named.toLowerCase().replace('_', '-');
  // Region and script are dropped here: "de-AT" has become "de-at" and leaves "de". The default is
  // there for the type checker, since split gives at least one part.
  const [base = ''] = tag.split('-');
  // Chinese is the one language where the rest of the tag counts, as its two scripts have separate
  // rows. The test looks at the beginning only, so "zh-Hant-HK" is traditional, while "zh",
  // "zh-CN" and "zh-Hans-HK" are not and end up at "zh". Cantonese tagged "yue-HK" doesn't begin
  // with zh and keeps its own row.
  const isTraditional = /^zh-(?:tw|hk|mo|hant)/.test(tag);
  // A base without an entry in SAME is returned as it is, even if there are no words for it;
  // formSentencesIn then answers in English. So "nn-NO" gives "nb", "fr-CA" gives "fr" and "en-GB"
  // gives "en". Object.hasOwn matters here as well: a plain lookup of "constructor" would find the
  // inherited function and return that in place of a string.
  return isTraditional ? 'zh-tw' : Object.hasOwn(SAME, base) ? SAME[base]! : base;
}

/**
 * Codes that share the row of another: both Norwegian codes use the Bokmål sentences, and "in" and
 * "iw" are the older codes for Indonesian and Hebrew. Keys must be in lower case, and each value
 * must be a key of WORDS, or the language silently falls back to English. Values aren't looked up
 * a second time, so one alias can't point to another.
 */
const SAME: Record<string, string> = { no: 'nb', nn: 'nb', in: 'id', iw: 'he' };

/**
 * Keys are what languageNamed returns: lower case and without a region, apart from "zh-tw". A tag
 * such as "de-AT" has to go through that function first, since formSentencesIn looks for the exact
 * key. English has no row, because FORM_SENTENCES stands in for whatever is absent. A row with
 * fewer or more than four sentences doesn't compile, and a new language needs nothing but its row.
 * The last sentence is the one the page's script shows when saving fails with status 410, and the
 * third is for other failures. The table is declared below the functions that read it, so they can
 * be called only once this module has finished loading.
 */
const WORDS: Record<string, [sent: string, empty: string, failed: string, closed: string]> = {
  ar: [
    'تم الإرسال. شكرًا!',
    'لم يُملأ شيء بعد.',
    'تعذّر الإرسال. يُرجى المحاولة مرة أخرى.',
    'تعذّر الإرسال: لم تعد الإجابات تُقبل هنا.',
  ],
  bg: [
    'Изпратено. Благодарим!',
    'Още нищо не е попълнено.',
    'Не можа да се изпрати. Моля, опитайте отново.',
    'Не можа да се изпрати: тук вече не се приемат отговори.',
  ],
  bn: [
    'পাঠানো হয়েছে। ধন্যবাদ!',
    'এখনও কিছু পূরণ করা হয়নি।',
    'পাঠানো যায়নি। আবার চেষ্টা করুন।',
    'পাঠানো যায়নি: এখানে আর উত্তর নেওয়া হচ্ছে না।',
  ],
  ca: [
    'Enviat. Gràcies!',
    'Encara no hi ha res emplenat.',
    'No s’ha pogut enviar. Torneu-ho a provar.',
    'No s’ha pogut enviar: aquí ja no s’accepten respostes.',
  ],
  cs: [
    'Odesláno. Děkujeme!',
    'Zatím není nic vyplněno.',
    'Nepodařilo se odeslat. Zkuste to prosím znovu.',
    'Nepodařilo se odeslat: odpovědi se zde už nepřijímají.',
  ],
  da: [
    'Sendt. Tak!',
    'Der er ikke udfyldt noget endnu.',
    'Det kunne ikke sendes. Prøv igen.',
    'Det kunne ikke sendes: Her tages der ikke imod flere svar.',
  ],
  de: [
    'Gesendet. Danke!',
    'Es ist noch nichts ausgefüllt.',
    'Das konnte nicht gesendet werden. Bitte noch einmal versuchen.',
    'Das konnte nicht gesendet werden: Hier werden keine Antworten mehr angenommen.',
  ],
  el: [
    'Στάλθηκε. Ευχαριστούμε!',
    'Δεν έχει συμπληρωθεί τίποτα ακόμη.',
    'Δεν ήταν δυνατή η αποστολή. Δοκιμάστε ξανά.',
    'Δεν ήταν δυνατή η αποστολή: εδώ δεν γίνονται πλέον δεκτές απαντήσεις.',
  ],
  es: [
    'Enviado. ¡Gracias!',
    'Todavía no hay nada rellenado.',
    'No se ha podido enviar. Inténtelo de nuevo.',
    'No se ha podido enviar: aquí ya no se aceptan respuestas.',
  ],
  et: [
    'Saadetud. Aitäh!',
    'Midagi pole veel täidetud.',
    'Saatmine ei õnnestunud. Palun proovige uuesti.',
    'Saatmine ei õnnestunud: siin enam vastuseid vastu ei võeta.',
  ],
  fi: [
    'Lähetetty. Kiitos!',
    'Mitään ei ole vielä täytetty.',
    'Lähetys ei onnistunut. Yritä uudelleen.',
    'Lähetys ei onnistunut: vastauksia ei enää oteta vastaan.',
  ],
  fr: [
    'Envoyé. Merci !',
    'Rien n’est encore rempli.',
    'L’envoi a échoué. Veuillez réessayer.',
    'L’envoi a échoué : les réponses ne sont plus acceptées ici.',
  ],
  he: [
    'נשלח. תודה!',
    'עדיין לא מולא דבר.',
    'השליחה נכשלה. נסו שוב.',
    'השליחה נכשלה: כאן כבר לא מתקבלות תשובות.',
  ],
  hi: [
    'भेज दिया गया। धन्यवाद!',
    'अभी कुछ भी भरा नहीं गया है।',
    'भेजा नहीं जा सका। कृपया फिर से कोशिश करें।',
    'भेजा नहीं जा सका: यहाँ अब उत्तर नहीं लिए जाते।',
  ],
  hr: [
    'Poslano. Hvala!',
    'Još ništa nije ispunjeno.',
    'Slanje nije uspjelo. Pokušajte ponovno.',
    'Slanje nije uspjelo: ovdje se više ne primaju odgovori.',
  ],
  hu: [
    'Elküldve. Köszönjük!',
    'Még semmi sincs kitöltve.',
    'Nem sikerült elküldeni. Kérjük, próbálja újra.',
    'Nem sikerült elküldeni: itt már nem fogadunk válaszokat.',
  ],
  id: [
    'Terkirim. Terima kasih!',
    'Belum ada yang diisi.',
    'Tidak dapat dikirim. Silakan coba lagi.',
    'Tidak dapat dikirim: jawaban tidak lagi diterima di sini.',
  ],
  is: [
    'Sent. Takk fyrir!',
    'Ekkert er enn útfyllt.',
    'Ekki tókst að senda. Reyndu aftur.',
    'Ekki tókst að senda: hér er ekki lengur tekið við svörum.',
  ],
  it: [
    'Inviato. Grazie!',
    'Non è ancora compilato nulla.',
    'Invio non riuscito. Riprovi.',
    'Invio non riuscito: qui non si accettano più risposte.',
  ],
  ja: [
    '送信しました。ありがとうございます。',
    'まだ何も入力されていません。',
    '送信できませんでした。もう一度お試しください。',
    '送信できませんでした。回答の受付は終了しています。',
  ],
  ko: [
    '보냈습니다. 감사합니다!',
    '아직 입력된 내용이 없습니다.',
    '보내지 못했습니다. 다시 시도해 주세요.',
    '보내지 못했습니다. 더 이상 답변을 받지 않습니다.',
  ],
  lt: [
    'Išsiųsta. Ačiū!',
    'Dar nieko neužpildyta.',
    'Nepavyko išsiųsti. Bandykite dar kartą.',
    'Nepavyko išsiųsti: čia atsakymai nebepriimami.',
  ],
  lv: [
    'Nosūtīts. Paldies!',
    'Vēl nekas nav aizpildīts.',
    'Neizdevās nosūtīt. Lūdzu, mēģiniet vēlreiz.',
    'Neizdevās nosūtīt: šeit atbildes vairs nepieņem.',
  ],
  mr: [
    'पाठवले. धन्यवाद!',
    'अजून काहीही भरलेले नाही.',
    'पाठवता आले नाही. कृपया पुन्हा प्रयत्न करा.',
    'पाठवता आले नाही: येथे आता उत्तरे स्वीकारली जात नाहीत.',
  ],
  ms: [
    'Dihantar. Terima kasih!',
    'Belum ada yang diisi.',
    'Tidak dapat dihantar. Sila cuba lagi.',
    'Tidak dapat dihantar: jawapan tidak lagi diterima di sini.',
  ],
  nb: [
    'Sendt. Takk!',
    'Ingenting er fylt ut ennå.',
    'Det kunne ikke sendes. Prøv igjen.',
    'Det kunne ikke sendes: Her tas det ikke imot flere svar.',
  ],
  nl: [
    'Verzonden. Bedankt!',
    'Er is nog niets ingevuld.',
    'Verzenden is niet gelukt. Probeer het opnieuw.',
    'Verzenden is niet gelukt: hier worden geen antwoorden meer aangenomen.',
  ],
  pl: [
    'Wysłano. Dziękujemy!',
    'Nic jeszcze nie jest wypełnione.',
    'Nie udało się wysłać. Spróbuj ponownie.',
    'Nie udało się wysłać: odpowiedzi nie są tu już przyjmowane.',
  ],
  pt: [
    'Enviado. Obrigado!',
    'Ainda não há nada preenchido.',
    'Não foi possível enviar. Tente novamente.',
    'Não foi possível enviar: aqui já não se aceitam respostas.',
  ],
  ro: [
    'Trimis. Mulțumim!',
    'Încă nu este completat nimic.',
    'Nu s-a putut trimite. Încercați din nou.',
    'Nu s-a putut trimite: aici nu se mai primesc răspunsuri.',
  ],
  ru: [
    'Отправлено. Спасибо!',
    'Пока ничего не заполнено.',
    'Не удалось отправить. Попробуйте ещё раз.',
    'Не удалось отправить: ответы здесь больше не принимаются.',
  ],
  sk: [
    'Odoslané. Ďakujeme!',
    'Zatiaľ nie je nič vyplnené.',
    'Nepodarilo sa odoslať. Skúste to znova.',
    'Nepodarilo sa odoslať: odpovede sa tu už neprijímajú.',
  ],
  sl: [
    'Poslano. Hvala!',
    'Nič še ni izpolnjeno.',
    'Pošiljanje ni uspelo. Poskusite znova.',
    'Pošiljanje ni uspelo: tukaj odgovorov ne sprejemamo več.',
  ],
  sv: [
    'Skickat. Tack!',
    'Inget är ifyllt ännu.',
    'Det gick inte att skicka. Försök igen.',
    'Det gick inte att skicka: här tas inga fler svar emot.',
  ],
  sw: [
    'Imetumwa. Asante!',
    'Hakuna kilichojazwa bado.',
    'Imeshindwa kutuma. Tafadhali jaribu tena.',
    'Imeshindwa kutuma: majibu hayapokelewi tena hapa.',
  ],
  ta: [
    'அனுப்பப்பட்டது. நன்றி!',
    'இன்னும் எதுவும் நிரப்பப்படவில்லை.',
    'அனுப்ப முடியவில்லை. மீண்டும் முயலவும்.',
    'அனுப்ப முடியவில்லை: இங்கு இனி பதில்கள் ஏற்கப்படாது.',
  ],
  te: [
    'పంపబడింది. ధన్యవాదాలు!',
    'ఇంకా ఏమీ పూరించలేదు.',
    'పంపడం కుదరలేదు. మళ్లీ ప్రయత్నించండి.',
    'పంపడం కుదరలేదు: ఇక్కడ ఇకపై సమాధానాలు తీసుకోరు.',
  ],
  tr: [
    'Gönderildi. Teşekkürler!',
    'Henüz hiçbir şey doldurulmadı.',
    'Gönderilemedi. Lütfen tekrar deneyin.',
    'Gönderilemedi: burada artık yanıt kabul edilmiyor.',
  ],
  ur: [
    'بھیج دیا گیا۔ شکریہ!',
    'ابھی کچھ نہیں بھرا گیا۔',
    'بھیجا نہیں جا سکا۔ دوبارہ کوشش کریں۔',
    'بھیجا نہیں جا سکا: یہاں اب جوابات نہیں لیے جاتے۔',
  ],
  vi: [
    'Đã gửi. Cảm ơn!',
    'Chưa điền gì cả.',
    'Không gửi được. Vui lòng thử lại.',
    'Không gửi được: ở đây không nhận câu trả lời nữa.',
  ],
  yue: ['已經送出。多謝！', '仲未填任何嘢。', '送唔出。請再試一次。', '送唔出：呢度已經唔再收答案。'],
  zh: ['已发送。谢谢！', '还没有填写任何内容。', '发送失败，请重试。', '发送失败：这里不再接受回答。'],
  'zh-tw': ['已送出。謝謝！', '還沒有填寫任何內容。', '無法送出，請再試一次。', '無法送出：這裡不再接受回答。'],
};
