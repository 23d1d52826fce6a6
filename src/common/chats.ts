/** One line for a chat message, with a word for a recording or a picture. */
export const previewOf = ({ content_type, content }: { content_type?: string; content?: unknown }) =>
  content_type === 'sound' ? '[语音消息]' : content_type === 'image' ? '[图片]' : typeof content === 'string' ? content : ''
