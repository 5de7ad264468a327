/*
 * Holds the Vietnamese vocabulary for reading asks, as plain strings that are split into phrases
 * and compiled into patterns field by field. A "|" parts phrases that mean the same, a ";" parts
 * the numbered places of a list, "[a|b]" is a choice inside a phrase and "{N}" takes a number.
 * `compile` has no such slot for "{U}" and would look for it literally, so a unit must be put in
 * its place beforehand. The words for kinds serve a second purpose, as evidence that an ask is
 * written in Vietnamese.
 */
import type { WrittenLanguage } from '../../lexicon.ts';

/**
 * In `numerals` and `ordinals` the place is the value, so an entry added or dropped in the middle
 * shifts all later numbers: "bốn|tư" stands fourth, and "tháng tư" is read as month 4. Variants of
 * one number must share a place, joined by "|". Order within a place is free, as longer words are
 * tried first: "tháng mười một" gives 11 and not the 10 of "mười". A slot glued to a letter, as in
 * "T{N}" or "tháng{N}", takes digits only, so the spaced form is needed beside it for numbers in
 * words.
 */
export const vi: WrittenLanguage = {
  id: 'vi',
  boundary: 'word',
  scripts: 'Latin',
  marks:
    'của|với|cho|được|không|những|các|này|đó|tôi|mình|bạn|chị|anh|gửi|gởi|tìm|giúp|giùm|hộ|nhé|nha|ạ|cái|bản|tờ|giấy|hóa đơn|hoá đơn|hợp đồng|tháng|năm|ngày|ngoái|nào|đâu|mới nhất|cũ nhất|hôm|tuần|trước|ảnh|hình|tài liệu',
  files: 'tệp|tập tin',
  stop: 'của|và|hoặc|hay|với|cho|là|thì|mà|ở|tại|từ|đến|tới|trong|ngoài|trên|dưới|về|theo|bằng|vào|ra|lên|xuống|qua|lại|đi|được|bị|có|không|chưa|đã|đang|sẽ|vẫn|còn|cũng|chỉ|rất|quá|lắm|hơn|nhất|cái|con|chiếc|bức|tấm|cuốn|quyển|tờ|bản|những|các|mọi|mỗi|một|vài|tất cả|này|kia|đó|đấy|ấy|nọ|đây|nào|gì|đâu|sao|ai|khi|lúc|nếu|vì|nên|do|để|như|tôi|tui|tao|mình|em|anh|chị|bạn|cậu|ông|bà|cô|chú|bác|họ|nó|chúng|ta|chúng ta|chúng tôi|bọn mình|ạ|nhé|nhá|nhỉ|hả|ừ|vâng|dạ|thôi|luôn|nữa|giúp|giùm|dùm|hộ|với ạ|nhe|rồi|xong|việc|thứ',
  filler:
    'ơi|ạ|nhé|nhá|nhe|nhỉ|với nha|đi nha|luôn nha|giúp nha|giùm nha|nha [bạn|anh|chị|em|mọi người]|vậy|với|luôn|ngay lập tức|gấp|liền|giúp [tôi|mình|em|anh|chị] với|giùm [tôi|mình|em|anh|chị] với|giúp với|giùm với|giúp|giùm|dùm|làm ơn|vui lòng|xin vui lòng|cảm ơn|cám ơn|cảm ơn [bạn|anh|chị|em] nhiều|cảm ơn nhiều|cảm ơn nhé|thanks|thank you|tks|thks|chào|chào [bạn|anh|chị|em]|xin chào|alo|hi|hello|hello [anh|chị|em|bạn]|nếu [có|được|tiện]|nếu được thì|khi nào rảnh|lúc nào rảnh|rảnh thì|được không|được ko|đc ko|đc không|không ạ|có không|có ko|hình như|chắc là|thì phải|dạ|vâng|à|ừm|cần gấp|gấp ạ|gấp lắm|phiền [bạn|anh|chị|em]|phiền chút|nhờ [bạn|anh|chị|em] chút|một chút|tí|xíu|chút',
  frame:
    '[bạn|anh|chị|em|cậu|ai|bác|cô|chú] [gửi|gởi|cho|share|chuyển|đưa] [cho|lại cho|qua cho] [em|anh|chị|mình|tôi|tớ|tui|con|cháu]|[bạn|anh|chị|em|cậu|ai|bác|cô|chú] [gửi|gởi|cho|share|chuyển|đưa] [em|anh|chị|mình|tôi|tớ|tui|con|cháu]|[gửi|gởi|đưa|chuyển|cho|share|send|bắn|quăng|up] [cho|lại cho|qua cho|sang cho|giúp|giùm|hộ] [tôi|mình|em|anh|chị|tớ|tui|tao|chúng tôi|bọn mình|con|cô|chú|bác]|[gửi|gởi|đưa|cho|share|send] [tôi|mình|em|anh|chị|tớ|tui|tao|chúng tôi|bọn mình]|cho [tôi|mình|em|anh|chị|tớ|tui|tao] [xin|xem|mượn|hỏi|coi|lấy]|[tôi|mình|em|anh|chị|tớ|tui] [cần|muốn|đang cần|đang tìm|cần tìm|muốn xem|muốn tìm|cần xem|xin|kiếm|tìm]|[tìm|kiếm|tìm kiếm|tìm lại|lục|lấy|mở|xem|coi] [cho|giúp|giùm|hộ] [tôi|mình|em|anh|chị|tớ|tui]|[tìm|kiếm|tìm kiếm|tìm lại|lục lại|gửi lại|gởi lại]|[bạn|anh|chị|em|cậu|ai] [có|còn|còn giữ|có giữ|đang giữ] [không|ko|k]|[bạn|anh|chị|em|cậu|ai] [có|còn|còn giữ|có giữ|đang giữ]|[có|còn] [file|bản|ảnh nào|tấm nào]|ở đâu|để đâu|nằm ở đâu|đâu rồi|đâu nhỉ|đâu|muốn xem|muốn|xin cái|xin bản|xin file|xin lại|nhờ [bạn|anh|chị|em] [gửi|tìm|gởi|chuyển|lấy]|[bạn|anh|chị|em] [gửi|gởi|tìm|chuyển|lấy] [giúp|giùm|hộ]|là gì|là bao nhiêu|cái [có|mà|của|từ]|những cái [có|mà|của|từ]',
  months:
    'tháng giêng|tháng một;tháng hai;tháng ba;tháng tư|tháng bốn;tháng năm;tháng sáu;tháng bảy|tháng bẩy;tháng tám;tháng chín;tháng mười;tháng mười một;tháng mười hai|tháng chạp',
  monthNumber: 'tháng {N}|thg {N}|thg{N}|T{N}|th {N}|th{N}|tháng{N}',
  monthsLowercase: true,
  quarter: 'quý {N}|quí {N}|Q{N}|quý I{N}',
  quarterWord: 'quý|quí|hàng quý|theo quý',
  rel: {
    lastYear: 'năm ngoái|năm trước|năm vừa rồi|năm vừa qua|năm rồi|năm qua|hồi năm ngoái',
    thisYear: 'năm nay|năm này|trong năm nay|từ đầu năm|từ đầu năm đến nay',
    nextYear: 'năm sau|năm tới|sang năm|năm tiếp theo',
    lastMonth: 'tháng trước|tháng vừa rồi|tháng vừa qua|tháng rồi|tháng qua|hồi tháng trước',
    thisMonth: 'tháng này|tháng nay|trong tháng|trong tháng này|từ đầu tháng',
    nextMonth: 'tháng sau|tháng tới|tháng tiếp theo',
    lastWeek: 'tuần trước|tuần vừa rồi|tuần vừa qua|tuần rồi|tuần qua|hồi tuần trước',
    thisWeek: 'tuần này|tuần nay|trong tuần|trong tuần này|từ đầu tuần',
    nextWeek: 'tuần sau|tuần tới|tuần tiếp theo',
    lastQuarter: 'quý trước|quý vừa rồi|quý vừa qua|quý rồi|quí trước|quí vừa rồi',
    thisQuarter: 'quý này|quí này|quý hiện tại',
    yesterday: 'hôm qua|hồi hôm qua|hqua|hum qua|tối qua|đêm qua|tối hôm qua|chiều qua|sáng qua',
    today: 'hôm nay|hnay|hum nay|bữa nay|sáng nay|trưa nay|chiều nay|tối nay|đêm nay|vừa nãy|lúc nãy|hồi nãy',
    tomorrow: 'ngày mai|mai|sáng mai|chiều mai|tối mai',
    dayBeforeYesterday: 'hôm kia|hôm trước|bữa trước|bữa kia|hôm nọ|hôm bữa',
    lastWeekend: 'cuối tuần trước|cuối tuần rồi|cuối tuần vừa rồi|cuối tuần qua',
    thisWeekend: 'cuối tuần này|cuối tuần',
  },
  kinds: {
    photo:
      'ảnh|hình|hinh|hình ảnh|tấm ảnh|bức ảnh|tấm hình|bức hình|ảnh chụp|hình chụp|ảnh selfie|ảnh tự sướng|hình selfie|ảnh thẻ|hình thẻ|ảnh cưới|hình cưới|album ảnh|photo|file ảnh|file hình|bộ ảnh|ảnh gốc',
    screenshot:
      'ảnh chụp màn hình|ảnh màn hình|hình chụp màn hình|chụp màn hình|cap màn hình|ảnh cap|screenshot|ảnh chụp screen|cap màn',
    video:
      'video|clip|đoạn phim|đoạn video|đoạn clip|phim|video clip|thước phim|quay màn hình|video quay|file video|vid|phim quay|clip quay',
    audio:
      'âm thanh|file âm thanh|bài hát|nhạc|bản nhạc|file nhạc|tin nhắn thoại|tin thoại|podcast|mp3|file nghe',
    recording: 'ghi âm|bản ghi âm|file ghi âm|đoạn ghi âm|bản ghi|thu âm|bản thu|ghi hình',
    pdf: 'pdf|file pdf|bản pdf|bản scan|file scan|scan|bản quét|bản chụp',
    doc: 'tài liệu|văn bản|file word|bản word|word|tệp word|công văn|thư|giấy tờ|đơn|biên bản|tờ trình|bài viết|bài luận|doc|docx',
    sheet:
      'bảng tính|file excel|excel|bảng excel|bảng kê|bảng tổng hợp|google sheet|bảng số liệu|file tính|xlsx|csv|sheet',
    slides:
      'slide|bài thuyết trình|bản thuyết trình|bài trình chiếu|trình chiếu|powerpoint|file powerpoint|ppt|pptx|bài trình bày|bản trình bày|file slide|thuyết trình',
    text: 'ghi chú|file text|file txt|txt|note|sổ tay|ghi chép',
    code: 'mã nguồn|code|source code|file code|script|đoạn code|đoạn mã',
    archive: 'file nén|tệp nén|file zip|zip|rar|file rar|thư mục nén|bản sao lưu',
    email: 'email|e-mail|thư điện tử|mail|thư mail|gmail',
  },
  kindTokens: {
    photo: 'ảnh|hình|pic|pics|foto',
    screenshot: 'cap|ss|sshot',
    video: 'vid|vids|clip|clips',
    audio: 'nhạc|mp3',
    pdf: 'pdf|scan',
    doc: 'word|docx|doc',
    sheet: 'excel|xlsx|xls',
    slides: 'slide|slides|ppt',
    archive: 'zip|rar',
  },
  notKinds:
    'mùa thu|thu nhập|doanh thu|thu ngân|phiếu thu|hình thức|hình như|hình dung|hình sự|tình hình|điển hình|mô hình|loại hình|truyền hình|hình phạt|địa hình|hình xăm|ảnh hưởng|nhiếp ảnh|điện ảnh|thợ chụp ảnh|máy ảnh|máy quay phim|rạp phim|phim chụp|phim x quang|ca nhạc|vé xem phim|phim trường|thư viện|thư ký|thư mục|thư giãn|đơn giản|đơn giá|đơn vị|đơn hàng|hóa đơn|hoá đơn|đơn thuốc|địa chỉ email|địa chỉ mail|mã code|mã giảm giá|trường nhạc|học nhạc|nhạc cụ|ghi chú nợ|giấy tờ xe|giấy tờ nhà|giấy tờ tùy thân|thư mời|thư mời làm việc|thư giới thiệu|thư xin việc|đơn xin việc|đơn xin nghỉ|đơn xin nghỉ phép|đơn xin nghỉ việc|đơn ly hôn|đơn khởi kiện',
  status: {
    signed: 'đã ký|đã kí|có chữ ký|có chữ kí|ký rồi|kí rồi|ký xong|đã ký tên|đã ký kết|có ký tên',
    unsigned: 'chưa ký|chưa kí|chưa có chữ ký|chờ ký|cần ký|để ký',
    draft: 'nháp|bản nháp|bản thảo|dự thảo|chưa xong|chưa hoàn thiện|đang làm|đang soạn',
    final:
      'bản cuối|bản cuối cùng|bản chính thức|bản hoàn chỉnh|hoàn chỉnh|chính thức|bản chốt|đã chốt|chốt rồi|bản final|final|hoàn thiện',
    approved: 'đã duyệt|được duyệt|duyệt rồi|đã phê duyệt|được chấp thuận|đã đồng ý|đã xác nhận',
    rejected: 'bị từ chối|từ chối|không duyệt|bị loại|không được duyệt',
    paid: 'đã thanh toán|đã trả|trả rồi|đã đóng|đóng rồi|đã nộp|thanh toán rồi|đã trả tiền',
    unpaid: 'chưa thanh toán|chưa trả|chưa đóng|chưa nộp|còn nợ|quá hạn|chưa trả tiền|trễ hạn',
    expired: 'hết hạn|đã hết hạn|quá hạn sử dụng|hết hiệu lực|hết hạn rồi',
    valid: 'còn hạn|còn hiệu lực|còn giá trị|đang hiệu lực|hiện hành',
    cancelled: 'đã hủy|đã huỷ|bị hủy|bị huỷ|hủy rồi|huỷ rồi|đã chấm dứt|thanh lý',
    filled: 'đã điền|điền rồi|điền sẵn|đã khai|đã điền đầy đủ',
    blank: 'chưa điền|để trống|trống|mẫu|bản mẫu|mẫu trắng',
    stamped:
      'có dấu|đóng dấu|đã đóng dấu|có mộc|có công chứng|công chứng|đã công chứng|sao y|bản sao y|chứng thực',
    sent: 'đã gửi|đã gởi|gửi rồi|đã nộp|nộp rồi',
    redacted: 'đã che|che thông tin|đã bôi đen|đã xóa thông tin',
    edited: 'đã sửa|sửa rồi|bản sửa|đã chỉnh sửa|có nhận xét|có góp ý|bản góp ý',
    translated: 'bản dịch|đã dịch|dịch rồi|dịch thuật',
    original: 'bản gốc|gốc|nguyên bản|bản chính|nguyên gốc',
  },
  version:
    'phiên bản|phiên bản {N}|bản {N}|bản số {N}|bản thứ {N}|lần {N}|v{N}|ver {N}|bản cũ|bản trước|bản sửa lần {N}',
  latest:
    'mới nhất|gần nhất|gần đây nhất|mới đây nhất|sau cùng|cuối cùng|mới cập nhật|bản mới nhất|cái mới nhất|vừa mới|mới nhứt|gần nhứt|mới đây',
  oldest: 'cũ nhất|xưa nhất|lâu nhất|đầu tiên|sớm nhất|cũ nhứt|cái đầu tiên|bản đầu tiên|từ lâu nhất',
  ordinals:
    'thứ nhất|đầu;thứ hai|thứ nhì;thứ ba;thứ tư;thứ năm;thứ sáu;thứ bảy;thứ tám;thứ chín;thứ mười;thứ mười một;thứ mười hai',
  numerals: 'một|mốt;hai;ba;bốn|tư;năm|lăm;sáu;bảy|bẩy;tám;chín;mười;mười một;mười hai',
  value: {
    ask: 'là gì|là số mấy|số mấy|số nào|là bao nhiêu|cho [tôi|mình|em|anh|chị] biết|cho [tôi|mình|em|anh|chị] hỏi|nói cho [tôi|mình|em] biết|cho biết|nhắc lại|đọc cho [tôi|mình|em|anh|chị]|có biết|biết không|quên mất|tên gì|là ai|như thế nào|ở đâu|xem giúp|xem giùm|kiểm tra giúp',
    askAmount:
      'bao nhiêu tiền|hết bao nhiêu|bao nhiêu|giá bao nhiêu|tốn bao nhiêu|phải trả bao nhiêu|phải đóng bao nhiêu|trả bao nhiêu|đóng bao nhiêu|nợ bao nhiêu|còn nợ bao nhiêu|lương bao nhiêu|mất bao nhiêu|nhiêu tiền|bn tiền|bao nhiu',
    askDate:
      'khi nào|bao giờ|ngày nào|ngày mấy|hôm nào|tháng nào|năm nào|mấy giờ|lúc nào|chừng nào|hồi nào|đến khi nào|từ khi nào|đến bao giờ|hạn đến khi nào|khi nào hết hạn|bao giờ hết hạn|còn bao lâu|bao lâu nữa',
    amount:
      'số tiền|tổng tiền|tổng cộng|tổng số tiền|thành tiền|tiền|giá|giá tiền|chi phí|phí|lệ phí|học phí|tiền nhà|tiền thuê|tiền thuê nhà|tiền điện|tiền nước|tiền mạng|tiền cọc|tiền đặt cọc|đặt cọc|lương|tiền lương|lương thực nhận|lương gross|lương net|thu nhập|thưởng|tiền thưởng|số dư|dư nợ|còn lại|thuế|tiền thuế|vat|lãi suất|tiền lãi|hạn mức|doanh thu|lợi nhuận|ngân sách|giảm giá|hoàn tiền|phí bảo hiểm|viện phí',
    date: 'ngày|hạn|thời hạn|hạn chót|hạn nộp|hạn thanh toán|hạn đóng tiền|ngày hết hạn|ngày đến hạn|ngày cấp|ngày lập|ngày ký|ngày sinh|sinh nhật|ngày bắt đầu|ngày kết thúc|ngày vào làm|ngày nhận phòng|ngày trả phòng|giờ bay|giờ khởi hành|ngày bay|ngày tái khám|lịch hẹn|lịch khám|ngày giao hàng|ngày hóa đơn|ngày trả lương|hiệu lực|ngày hiệu lực',
    number:
      'số|mã|mã số|mã số thuế|mst|số tài khoản|stk|số tk|tài khoản ngân hàng|tài khoản|số thẻ|số cccd|cccd|số cmnd|cmnd|căn cước|số căn cước|số căn cước công dân|chứng minh nhân dân|số hộ chiếu|hộ chiếu số|số bằng lái|số giấy phép lái xe|biển số|biển số xe|số khung|số máy|số hợp đồng|số hóa đơn|mã hóa đơn|mã khách hàng|số bảo hiểm|số bhxh|mã bhxh|số bhyt|mã thẻ bảo hiểm|số thẻ bảo hiểm|mã đặt chỗ|mã đặt vé|mã vé|mã đơn hàng|mã vận đơn|số điện thoại|sđt|sdt|số đt|số máy bàn|số nhà|số phòng|số chuyến bay|số ghế|mã sinh viên|mssv|mã nhân viên|swift|iban|số sổ đỏ|số thửa|mã bưu điện|mã bưu chính',
    other:
      'địa chỉ|địa chỉ nhà|địa chỉ công ty|địa chỉ email|email|tên|họ tên|họ và tên|tên công ty|tên đầy đủ|người liên hệ|người đại diện|chủ tài khoản|chi nhánh|chủ nhà|bác sĩ|liều dùng|toa thuốc|nhóm máu|quốc tịch|quê quán|nơi sinh|nơi cấp|mật khẩu|mật khẩu wifi|pass wifi|mã pin|mã cửa|kích thước|size|bảo hành',
  },
  particles: 'ạ|nhé|nhá|nhe|nhỉ|hả|vậy|đi|với|à|ơi|luôn|thôi|đó|đấy|này',
  honorific: {
    before:
      'anh|chị|em|cô|chú|bác|ông|bà|thầy|cậu|dì|mợ|thím|dượng|bé|cháu|con|bạn|sếp|bs|bác sĩ|ts|ths|gs|pgs|luật sư|giám đốc|cụ|sư thầy',
    after: '',
  },
  kindLinks: {
    join: 'và|hoặc|hay|lẫn|cả',
    fill: 'các|những|mấy|cái|tấm|bức|của|tôi|mình|một|vài|tất cả|file',
    with: 'kèm theo|kèm|có kèm|chứa|có chứa',
  },
  time: {
    units: {
      minute: 'phút|ph',
      hour: 'giờ|tiếng|tiếng đồng hồ|h',
      day: 'ngày|hôm|bữa',
      week: 'tuần|tuần lễ',
      month: 'tháng|thg',
      quarter: 'quý|quí',
      year: 'năm',
    },
    ago: '{N} {U} trước|cách đây {N} {U}|{N} {U} rồi|cách đây khoảng {N} {U}|hồi {N} {U} trước|vài {U} trước|mấy {U} trước|cách đây vài {U}|cách đây mấy {U}',
    within:
      '{N} {U} gần đây|{N} {U} gần nhất|{N} {U} mới nhất|{N} {U} cuối cùng|{N} {U} qua|{N} {U} vừa qua|{N} {U} vừa rồi|trong {N} {U} qua|trong {N} {U} gần đây|trong vòng {N} {U}|mấy {U} nay|mấy {U} gần đây|vài {U} gần đây|{N} {U} trở lại đây',
    early: 'đầu|hồi đầu|vào đầu|từ đầu|nửa đầu',
    mid: 'giữa|hồi giữa|vào giữa|khoảng giữa',
    late: 'cuối|hồi cuối|vào cuối|gần cuối|nửa cuối|nửa sau',
    recent:
      'gần đây|dạo này|dạo gần đây|mới đây|vừa rồi|vừa qua|mấy hôm nay|mấy bữa nay|mấy ngày nay|hôm nọ|bữa nọ|hồi nãy|lúc nãy|vừa xong|thời gian gần đây',
    spring: 'mùa xuân|xuân|dịp tết',
    summer: 'mùa hè|mùa hạ|hè|hè vừa rồi',
    autumn: 'mùa thu',
    winter: 'mùa đông',
    morning: 'sáng|buổi sáng|ban sáng|hồi sáng',
    afternoon: 'chiều|buổi chiều|trưa|buổi trưa|ban trưa|hồi chiều|hồi trưa',
    evening: 'tối|buổi tối|hồi tối',
    night: 'đêm|ban đêm|nửa đêm|khuya|đêm khuya',
    before: 'trước|trước ngày|trước tháng|trước năm|đến|cho đến|tới|cho tới|đến hết|tính đến',
    after: 'sau|sau ngày|sau tháng|sau năm|từ|kể từ|từ ngày|từ tháng|từ năm|trở đi',
    around:
      'khoảng|tầm|chừng|cỡ|độ|khoảng chừng|khoảng tầm|quãng|vào khoảng|gần|đâu đó|hình như|áng chừng|ước chừng|hồi|xung quanh',
    aroundWeak: 'gần|hồi|độ|hình như|cỡ|đâu đó',
    of: 'của|trong',
    on: 'vào|hồi|lúc|ngày|tháng|năm|trong',
    weak: 'hè|xuân|mai|đầu|giữa|cuối|sáng|chiều|tối|đêm|trưa',
  },
  closed: {
    second: 'giây|s',
    minute: 'phút|ph',
    hour: 'giờ|tiếng|tiếng đồng hồ',
    page: 'trang|tờ|trang giấy|slide',
    over: 'trên|hơn|nhiều hơn|dài hơn|lớn hơn|nặng hơn|to hơn|cao hơn|quá|từ|ít nhất|tối thiểu|không dưới|lâu hơn',
    under:
      'dưới|ít hơn|ngắn hơn|nhỏ hơn|nhẹ hơn|bé hơn|thấp hơn|chưa đến|chưa tới|không quá|tối đa|nhiều nhất|không hơn',
    overAfter: 'trở lên|đổ lên|hơn|là ít nhất',
    underAfter: 'trở xuống|đổ lại|đổ xuống|là nhiều nhất',
    about: 'khoảng|tầm|chừng|cỡ|độ|gần|khoảng chừng|xấp xỉ|áng chừng|khoảng tầm',
    self: 'tôi|mình|tớ|tui|em|chúng tôi|chúng mình|bọn mình|tụi mình|cả nhà|gia đình mình|hai đứa|cả gia đình',
    at: 'ở|tại|trong|ngoài|trên|gần|bên|cạnh|dưới|trước',
    biggest:
      'lớn nhất|to nhất|nặng nhất|bự nhất|cao nhất|đắt nhất|mắc nhất|nhiều tiền nhất|nhiều nhất|chiếm nhiều dung lượng nhất|bự nhứt|lớn nhứt',
    smallest: 'nhỏ nhất|bé nhất|nhẹ nhất|thấp nhất|rẻ nhất|ít nhất|ít tiền nhất|nhỏ nhứt',
    longest: 'dài nhất|lâu nhất|nhiều trang nhất|dày nhất|dài nhứt',
    shortest: 'ngắn nhất|ít trang nhất|mỏng nhất|ngắn nhứt',
    picture:
      'trông như thế nào|trông ra sao|nhìn như thế nào|đang cười|đang mặc|hoàng hôn|bình minh|tạo dáng|check in|thổi nến',
  },
  except: {
    before:
      'không phải|không phải là|ngoại trừ|trừ|trừ ra|ngoài trừ|không có|không lấy|không cần|đừng lấy|đừng gửi|bỏ|bỏ qua|loại trừ|loại|chứ không phải|không tính|không bao gồm',
    after: 'thì không|thì bỏ|không cần|không lấy|bỏ ra',
    join: 'và|hoặc|hay|với|lẫn|,',
  },
};
