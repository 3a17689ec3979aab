/** Messages to the user */
export {
  answerHasFlag,
  closeNotice,
  hard_message,
  installNotices,
  markErrorHandled,
  type NoticeCategory,
  type NoticeHandle,
  type NoticeOptions,
  showHardMessage,
  showSoftMessage,
} from "./notices.ts";
