import { raise } from '../platform/events'
import { toast, showBusy, type Busy } from '../platform/overlays'
import { pickPictures, pickVideo, readLocalFile, type PickedVideo } from '../platform/pickers'
import { wire } from '../platform/wire'
import { holdSession } from '../store/session'
import { storedUser } from '../store/state'
import { $api } from './api'
import { Quiet } from './quiet'
import { readReply, RequestFailed, type Reply } from './request'
import { signUpload, timestamp } from './signature'

type Fields = Record<string, string | number | boolean | null | undefined>

export interface Uploaded {
  /** the paths on the file server, in the order of the pick */
  img_urls: string[]
  /** the addresses of the same pictures on the phone */
  path_arr: string[]
  status: ''
}

const timeout = 60_000

/**
 * Picks pictures, videos and recordings and puts them on the file server. An upload that fails has told the user and
 * rejects, as a request does; the event `isUpLoadToFalse` tells pages that mark a running upload.
 */
export class $Uploader {
  async choose_and_upload(count: number, fields?: Fields): Promise<Uploaded> {
    const path_arr = await this.choose(count)
    if (!path_arr) throw new Quiet('nothing picked')
    raise('localImgUrl', path_arr)
    return { img_urls: await this.upload(path_arr, fields), path_arr, status: '' }
  }

  /** Answers the local addresses, or nothing when the pick was cancelled. */
  async choose(count: number): Promise<string[] | undefined> {
    const stillSignedIn = holdSession()
    const picked = await pickPictures(count)
    stillSignedIn()
    if (picked.length) return picked
    raise('isUpLoadToFalse')
  }

  /** Answers nothing when the pick was cancelled. */
  async choose_video(seconds = 10): Promise<{ localUrl: PickedVideo; httpUrl: string } | undefined> {
    const stillSignedIn = holdSession()
    const localUrl = await pickVideo()
    stillSignedIn()
    if (!localUrl) return
    if (localUrl.duration > seconds + 1) {
      toast(`视频长度不能大于${seconds}秒!`)
      throw new Quiet('video too long')
    }
    return { localUrl, httpUrl: await this.upload_one(localUrl.tempFilePath) }
  }

  /** One after another, so that the answer has the order of the list. */
  async upload(paths: string[] = [], fields?: Fields): Promise<string[]> {
    const stored: string[] = []
    for (const path of paths) stored.push(await this.upload_one(path, fields))
    return stored
  }

  async upload_one(path: string, fields?: Fields): Promise<string> {
    try {
      const reply = await send(path, await read(path), fields)
      if (reply.status === 200) return reply.data
      toast(reply.message)
      throw new RequestFailed(reply)
    } catch (failure) {
      raise('isUpLoadToFalse')
      throw failure
    }
  }
}

async function read(path: string): Promise<Blob> {
  try {
    return await readLocalFile(path)
  } catch (error) {
    toast(`图片上传错误${(error as Error).message}`)
    throw new RequestFailed()
  }
}

async function send(path: string, file: Blob, extra?: Fields): Promise<Reply<string>> {
  const fields = { ...extra, name: path, timestamp: timestamp() }
  const body = new FormData()
  for (const [name, value] of Object.entries(fields)) body.append(name, String(value ?? ''))
  const kind = file.type.split(/[/;]/)[1] ?? 'bin'
  body.append('file', file, `file.${kind === 'quicktime' ? 'mov' : kind}`)

  let busy: Busy | undefined
  const stillSignedIn = holdSession()
  const onProgress = (done: number, total: number) => {
    const percent = Math.floor((done / total) * 100)
    busy ??= showBusy('', false)
    busy.text = `已上传${percent}%,请稍后...`
    if (percent === 100) busy.hide()
  }
  try {
    const headers = { 'api-token': storedUser().api_token ?? '', access: signUpload(fields) }
    const { text } = await wire.upload({ url: $api.imgUpload, headers, body, timeout, onProgress })
    stillSignedIn()
    return readReply<string>(text)
  } catch {
    stillSignedIn()
    toast('上传失败,请重试！')
    throw new RequestFailed()
  } finally {
    busy?.hide()
  }
}
