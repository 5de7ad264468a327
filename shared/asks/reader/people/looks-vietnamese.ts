import { wordSet } from '../ask-words.ts';

const MARKED = /[ăâđêôơưàáảãạằắẳẵặầấẩẫậèéẻẽẹềếểễệìíỉĩịòóỏõọồốổỗộờớởỡợùúủũụừứửữựỳýỷỹỵ]/iu;

/** Syllables that Vietnamese typed without accents has, and English hasn't. */
export const VN_SYLLABLES = wordSet(
  'cua anh hoa gui giup tim ho chieu khau can cuoc cuu hop dong thue luong thang nam ngay hinh chup cho toi minh nha xe giay giao bao hiem ngan hang nghi viec khong phai duoc nhung moi nhat truoc tuan qua bang dien nuoc quyet toan tai lieu chi em chu bac ong thay',
);

/** Whether a text looks Vietnamese. One letter of its alphabet is enough, though other languages have some of them. */
export function looksVietnamese(text: string): boolean {
  if (MARKED.test(text.normalize('NFC'))) return true;
  const syllables = text
    .toLowerCase()
    .split(/[^a-z]+/)
    .filter((word) => VN_SYLLABLES.has(word));
  return syllables.length >= 2;
}
