import Quill, { Delta, type Range } from 'quill/core.js'
import { BlockEmbed } from 'quill/blots/block.js'
import { AlignClass } from 'quill/formats/align.js'
import { BackgroundStyle } from 'quill/formats/background.js'
import Blockquote from 'quill/formats/blockquote.js'
import Bold from 'quill/formats/bold.js'
import CodeBlock, { Code } from 'quill/formats/code.js'
import { ColorStyle } from 'quill/formats/color.js'
import { DirectionClass } from 'quill/formats/direction.js'
import { FontClass } from 'quill/formats/font.js'
import Header from 'quill/formats/header.js'
import Image from 'quill/formats/image.js'
import Indent from 'quill/formats/indent.js'
import Italic from 'quill/formats/italic.js'
import Link from 'quill/formats/link.js'
import List from 'quill/formats/list.js'
import Script from 'quill/formats/script.js'
import { SizeClass } from 'quill/formats/size.js'
import Strike from 'quill/formats/strike.js'
import Underline from 'quill/formats/underline.js'
import Video from 'quill/formats/video.js'
import Clipboard from 'quill/modules/clipboard.js'
import Uploader from 'quill/modules/uploader.js'
import { sanitizeHtml } from '@/services/sanitize'
import { frameSandbox } from '@/services/writtenAddresses'
import { toLinkAddress } from './addresses'
import { toStoredTable } from './markup'
import { toFile } from './pictures'

class SafeLink extends Link {
  static sanitize = toLinkAddress
}

class Picture extends Image {
  static className = 'ql-img'
}

class VideoFrame extends Video {
  static create(address: string) {
    const frame = super.create(address) as HTMLElement
    frame.setAttribute('sandbox', frameSandbox)
    return frame
  }

  html() {
    return this.domNode.outerHTML
  }
}

/** Code is text alone, and drops whatever else comes into its lines. One with a picture goes back to plain text. */
class CodeLine extends CodeBlock {
  enforceAllowedChildren() {
    if (this.domNode.querySelector('img')) this.format(CodeLine.blotName, false)
    else super.enforceAllowedChildren()
  }
}

/** Stands where a picture will be, until it has arrived. */
class ComingPicture extends Image {
  declare domNode: HTMLImageElement
  static blotName = 'coming'
  static className = 'ql-coming'
  /** It is a file of this page. */
  static sanitize = (address: string) => address
}

class Rule extends BlockEmbed {
  static blotName = 'rule'
  static tagName = 'HR'
}

const cellEvents = 'keydown beforeinput input paste copy cut drop compositionstart compositionend'.split(' ')

/** A table stays as it is written, whatever it is made of. Its cells are edited as plain text. */
class Table extends BlockEmbed {
  static blotName = 'table'
  static tagName = 'TABLE'

  static create(markup: string) {
    const holder = document.createElement('div')
    // What breaks a line from here on was typed.
    holder.innerHTML = sanitizeHtml(markup).replace(/\s*\n\s*/g, ' ')
    holder.replaceChildren(holder.querySelector('table') ?? document.createElement('table'))
    holder.className = 'rich-text-table'
    holder.setAttribute('contenteditable', 'false')
    holder
      .querySelectorAll('td, th')
      .forEach((cell) => cell.setAttribute('contenteditable', 'plaintext-only'))
    for (const name of cellEvents) holder.addEventListener(name, (event) => event.stopPropagation())
    return holder
  }

  /** Of a table in the control, or of one that comes in. */
  static value(node: HTMLElement) {
    return toStoredTable(node.matches('table') ? node : node.firstElementChild!)
  }

  html() {
    return Table.value(this.domNode as HTMLElement)
  }
}

const looks = new Set(['color', 'background', 'size', 'font'])
const ownMark = '<!--editor-->'

interface PasteHooks {
  /** Sends a picture, and hands back what stands for it in the text until then. */
  send(picture: File): string
  /** The text has come without its pictures. */
  tellMissing(): void
}

/** What comes from other programs keeps its structure and emphasis, and takes on the looks of this text. */
class CleanClipboard extends Clipboard {
  declare options: Clipboard['options'] & PasteHooks
  isForeign = false
  isPasting = false
  isMissing = false

  normalizeHTML(page: Document) {
    super.normalizeHTML(page)
    for (const part of page.querySelectorAll('script, style, title, template, noscript')) part.remove()
    for (const picture of page.querySelectorAll('img'))
      if (!picture.matches('.ql-coming')) this.admit(picture)
  }

  /** Word processors name files of their own device. */
  admit(picture: HTMLImageElement) {
    const { src } = picture
    // Tables stay as they are written.
    const file = this.isPasting && !picture.closest('table') && toFile(src)
    if (file) picture.replaceWith(ComingPicture.create(this.options.send(file)))
    else if (!/^(https?:|data:image\/(?!svg))/i.test(src)) {
      picture.remove()
      this.isMissing ||= src !== ''
    }
  }

  /** Code takes in text alone. Pictures that are moved there within the app stay pictures. */
  convert(clip: { html?: string; text?: string }, formats: Record<string, unknown> = {}) {
    const isWhole = this.isForeign || !/<(img|iframe|table)\b/.test(clip.html ?? '')
    return super.convert(clip, isWhole ? formats : { ...formats, [CodeLine.blotName]: false })
  }

  convertHTML(html: string) {
    const delta = super.convertHTML(html)
    if (!this.isForeign) return delta
    return delta.reduce((clean, { insert, attributes = {} }) => {
      const kept = Object.entries(attributes).filter(([name]) => !looks.has(name))
      return clean.insert(insert!, Object.fromEntries(kept))
    }, new Delta())
  }

  /** Of a picture alone, the clipboard has the file as well. */
  onCapturePaste(event: ClipboardEvent) {
    const clip = event.clipboardData!
    const { body } = new DOMParser().parseFromString(clip.getData('text/html'), 'text/html')
    const isAlone = clip.files.length > 0 && body.querySelector('img') && !body.textContent.trim()
    if (!isAlone) return super.onCapturePaste(event)
    event.preventDefault()
    this.quill.uploader.upload(this.quill.getSelection(true), clip.files)
  }

  onPaste(range: Range, clip: { html?: string; text?: string }) {
    this.isForeign = !clip.html?.includes(ownMark)
    this.isPasting = true
    this.isMissing = false
    super.onPaste(range, clip)
    this.isForeign = this.isPasting = false
    if (this.isMissing) this.options.tellMissing()
  }

  onCopy(range: Range, isCut: boolean) {
    const { html, text } = super.onCopy(range, isCut)
    // The control copies blanks as such that never break a line, which other programs take at their word.
    return { html: ownMark + html.replace(/(\S)&nbsp;(?=[^\s&<])/g, '$1 '), text }
  }
}

/** Hands on all files: whoever takes them says which ones don't fit. */
class FileTaker extends Uploader {
  upload(range: Range, files: FileList | File[]) {
    if (files.length) this.options.handler!.call(this, range, [...files])
  }
}

Quill.register(
  {
    'formats/align': AlignClass,
    'formats/background': BackgroundStyle,
    'formats/blockquote': Blockquote,
    'formats/bold': Bold,
    'formats/code': Code,
    'formats/code-block': CodeLine,
    'formats/color': ColorStyle,
    'formats/direction': DirectionClass,
    'formats/font': FontClass,
    'formats/header': Header,
    'formats/image': Picture,
    // Behind that of pictures: the first one takes all that have no class.
    'formats/coming': ComingPicture,
    'formats/indent': Indent,
    'formats/italic': Italic,
    'formats/link': SafeLink,
    'formats/list': List,
    'formats/rule': Rule,
    'formats/script': Script,
    'formats/size': SizeClass,
    'formats/strike': Strike,
    'formats/table': Table,
    'formats/underline': Underline,
    'formats/video': VideoFrame,
    'modules/clipboard': CleanClipboard,
    'modules/uploader': FileTaker,
  },
  true,
)

export { ComingPicture, Delta, Quill, type Range }
