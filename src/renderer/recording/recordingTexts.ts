import { messageTable } from "@/renderer/i18n/messageTable";

export const getRecordingTexts = messageTable(
  {
    name: "会议录音",
    about: "会议录音（Windows 可混合系统音频）",
    tryAgain: "录音失败，点击重试",
    unsent: "有 {count} 条未完成会议，点击恢复上传",
    sending: "正在上传 {count} 条会议录音",
    noSystemAudio: "当前平台不支持系统音频，已降级为仅麦克风录音。",
    silentSystemAudio: "Windows 系统音频不可用，已降级为仅麦克风录音。",
    refusedSystemAudio: "Windows 系统音频未启用，已降级为仅麦克风录音。",
    noMicrophone: "无法使用麦克风，请在系统设置中检查权限。",
    ended: "会议录音已结束",
    failed: "会议录音没有开始：{reason}",
    notSent: "会议录音还没有上传，稍后会自动重试。{reason}",
    onlyInMemory:
      "磁盘已满，服务也无法连接：会议录音暂时只在内存中。请腾出磁盘空间，上传完成前不要退出客户端。",
    incomplete: "会议录音已上传，但缺少约 {seconds} 秒：当时没能录下，或没能保存。",
    brokenOff: "会议录音已中断，此前录下的内容已保留。要继续录音，请重新开始。",
    microphoneAlone:
      "会议录音里不再有电脑播放的声音，只录麦克风。要录下其他人的声音，请重新开始录音。",
    muted: "麦克风在系统中已静音，会议录音录不到它的声音，直到取消静音。",
  },
  {
    name: "Meeting recording",
    about: "Meeting recording (on Windows also the computer's own sound)",
    tryAgain: "The recording has failed. Click to try again.",
    unsent: "Unfinished meetings: {count}. Click to go on with the upload.",
    sending: "Uploading meeting recordings: {count}",
    noSystemAudio:
      "Only the microphone is recorded. On this system the computer's own sound cannot be.",
    silentSystemAudio: "Only the microphone is recorded. Windows offers no sound of its own.",
    refusedSystemAudio: "Only the microphone is recorded. Windows has not given its own sound.",
    noMicrophone: "The microphone cannot be used. Check its permission in the system's settings.",
    ended: "The meeting recording has ended.",
    failed: "The meeting recording has not begun. {reason}",
    notSent: "The meeting recording has not been uploaded yet. The client keeps trying. {reason}",
    onlyInMemory:
      "The disk is full and the service cannot be reached, so the recording is only in memory. Free some space, and do not quit before it has been uploaded.",
    incomplete:
      "The meeting recording has been uploaded, but about {seconds} seconds of it are missing: they could not be recorded, or not be kept.",
    brokenOff:
      "The meeting recording has broken off. What was recorded before is kept; to go on, start again.",
    microphoneAlone:
      "The meeting recording no longer has the computer's own sound, only the microphone. To record the others, start again.",
    muted:
      "The microphone is muted in the system. Until that ends, the meeting recording hears nothing from it.",
  },
);

export type RecordingText = keyof ReturnType<typeof getRecordingTexts>;
