import { readStoredLocale } from "@/renderer/i18n/locale";
import { messageTable } from "@/renderer/i18n/messageTable";
import { whenFull } from "@/renderer/kit/storage";
import { toast } from "@/renderer/kit/toast";

const getFullStorageMessages = messageTable(
  {
    full: "这台电脑放不下更多没发出的文字了。放得最久的会让出位置；如果还不够，新写的内容在重启后会丢失。请发出或清掉几段较长的文字。",
  },
  {
    full: "This computer has no room for more unsent text. What was left longest gives way; where that is not enough, what you write is gone after a restart. Send or clear some of the longer texts.",
  },
);

/** Says it once: every letter would find the storage as full as the one before. */
export function tellFullStorage() {
  let isTold = false;
  whenFull(() => {
    if (!isTold) toast.warning(getFullStorageMessages(readStoredLocale()).full, 0);
    isTold = true;
  });
}
