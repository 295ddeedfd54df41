import { messageTable } from "@/renderer/i18n/messageTable";

/** Why a picture cannot be sent to the service. */
export const getPictureUploadMessages = messageTable(
  {
    empty: "文件为空",
    tooLarge: "图片超过 {maxMb}MB 上限，请换更小文件或降低分辨率后重试",
    unsupportedType: "不支持的图片格式（支持 PNG、JPEG、WebP、GIF）",
    gifTooLarge: "GIF 超过 1MB，请压缩后重试（动图不会自动压缩）",
    compressFailed: "图片处理失败，请换一张图片重试",
    uploadFailed: "图片上传失败",
    proxyTooLarge:
      "上传被服务器拒绝（请求体过大）。请联系管理员将 Nginx client_max_body_size 调至至少 10m，或换更小图片",
    serverTooLarge: "文件过大",
  },
  {
    empty: "File is empty",
    tooLarge: "Image exceeds the {maxMb}MB limit. Use a smaller file or lower resolution.",
    unsupportedType: "Unsupported image type (PNG, JPEG, WebP, GIF only)",
    gifTooLarge: "GIF is over 1MB. Compress it first (animated GIFs are not auto-compressed).",
    compressFailed: "Could not process the image. Try another file.",
    uploadFailed: "Image upload failed",
    proxyTooLarge:
      "Upload rejected (request body too large). Ask ops to set Nginx client_max_body_size to at least 10m, or use a smaller image.",
    serverTooLarge: "File too large",
  },
);
