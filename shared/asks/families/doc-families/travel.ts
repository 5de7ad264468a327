/*
 * Builds the papers of a journey, and tickets and invitations with them, as data at import. The
 * Vietnamese strings have no semicolon, so fam records no plurals for vi here. No family in this
 * list passes the fourth argument, so none of them has a periodic property.
 */
import { english, fam } from '../doc-family.ts';

/**
 * The bare "ticket" makes event-ticket the fallback for tickets that no longer name claims: in
 * "parking ticket" the vehicles name begins at 0 and the bare one at 8, and an overlap goes to the
 * earlier start. "thư mời" alone is an invitation, while "thư mời nhập học" goes to the school
 * letters as the longer name at the same start. "visa" stands under both en and vi; within one
 * group equal keys share one entry, the first in the group's order, so that order decides the lang
 * reported.
 */
export const TRAVEL = [
  fam('flight-ticket', 'travel', {
    en: english(
      'plane ticket|flight ticket|airline ticket|e-ticket|air ticket|flight confirmation|flight booking|flight itinerary|flight reservation',
    ),
    vi: 'vé máy bay|vé bay|vé điện tử|mã đặt chỗ máy bay|xác nhận vé máy bay|đặt vé máy bay|lịch bay',
  }),
  fam('boarding-pass', 'travel', {
    en: english('boarding pass|boarding card'),
    vi: 'thẻ lên máy bay|thẻ lên tàu bay|boarding pass',
  }),
  fam('visa', 'travel', {
    en: english(
      'visa|travel visa|tourist visa|student visa|work visa|visa approval|e-visa|visa application|visa letter|esta approval|esta application',
    ),
    vi: 'visa|thị thực|visa du lịch|visa du học|đơn xin visa|hồ sơ visa|visa mỹ|visa nhật|thị thực điện tử',
  }),
  fam('hotel-booking', 'travel', {
    en: english(
      'hotel booking|hotel reservation|hotel confirmation|airbnb booking|airbnb reservation|hotel voucher|hotel receipt|hotel invoice|hotel bill',
    ),
    vi: 'đặt phòng|xác nhận đặt phòng|booking khách sạn|đặt phòng khách sạn|hóa đơn khách sạn|voucher khách sạn',
  }),
  fam('itinerary', 'travel', {
    en: 'itinerary|travel itinerary|trip plan|travel plan|trip itinerary|tour plan;itineraries|travel itineraries|trip plans|travel plans',
    vi: 'lịch trình|lịch trình du lịch|kế hoạch du lịch|lịch trình chuyến đi|chương trình tour|kế hoạch đi chơi',
  }),
  fam('train-ticket', 'travel', {
    en: english('train ticket|bus ticket|rail ticket|ferry ticket|coach ticket|metro pass|bus pass|rail pass'),
    vi: 'vé tàu|vé xe|vé xe khách|vé tàu hỏa|vé tàu hoả|vé xe buýt|vé tháng xe buýt|vé tàu cao tốc',
  }),
  fam('event-ticket', 'travel', {
    en: english(
      'concert ticket|event ticket|movie ticket|game ticket|festival ticket|show ticket|museum ticket|theater ticket|park ticket|ticket|season pass',
    ),
    vi: 'vé xem phim|vé concert|vé sự kiện|vé ca nhạc|vé vào cổng|vé xem ca nhạc|vé xem bóng đá|vé tham quan',
  }),
  fam('travel-insurance', 'travel', {
    en: english('travel insurance|travel insurance policy|trip insurance'),
    vi: 'bảo hiểm du lịch|bảo hiểm chuyến đi|bảo hiểm du lịch quốc tế',
  }),
  fam('car-rental', 'travel', {
    en: english(
      'car rental agreement|rental car agreement|car rental confirmation|rental car receipt|car hire agreement|rental car booking',
    ),
    vi: 'hợp đồng thuê xe|thuê xe|hợp đồng thuê xe tự lái|hợp đồng thuê ô tô',
  }),
  fam('invitation', 'travel', {
    en: english(
      'invitation|wedding invitation|invitation letter|party invitation|invite|letter of invitation|save the date|greeting card|birthday card',
    ),
    vi: 'thiệp mời|thiệp cưới|thư mời|giấy mời|thiệp|thư mời du lịch|thiệp sinh nhật|thiệp chúc mừng',
  }),
];
