import { dialog, type Session } from "electron";
import { inLanguage } from "./language";

function tellFailure(name: string) {
  void dialog.showMessageBox({
    type: "error",
    message: inLanguage(`没有保存“${name}”`, `“${name}” was not saved`),
    detail: inLanguage(
      "磁盘可能已满，或者要替换的文件正被另一个程序打开。",
      "The disk may be full, or another program may have the file open that is to be replaced.",
    ),
  });
}

/** Lets the user save what pages hand out. Chromium asks where, and then says no more. */
export function letFilesBeSaved(pages: Session): void {
  pages.on("will-download", (_event, file) => {
    const name = file.getFilename();
    // The question where to save it would have its address as title.
    file.setSaveDialogOptions({ title: name });
    file.on("updated", (_event, state) => {
      if (state !== "interrupted") return;
      // It could be gone on with, but nobody is asked to.
      file.cancel();
      tellFailure(name);
    });
    file.on("done", (_event, state) => {
      if (state === "interrupted") tellFailure(name);
    });
  });
}
