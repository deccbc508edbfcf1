import { createHash } from 'node:crypto'
import { existsSync } from 'node:fs'
import { mkdir, readFile, writeFile } from 'node:fs/promises'
import { delimiter, join } from 'node:path'

/**
 * A folder like the one that ships with the app for its encoder, made from the FFmpeg of this computer. None of the
 * encoders that the app may use works everywhere, so the software encoder's name and settings lead to x264 here. The app
 * calls it with the very words that it has for the real one.
 */

const SOFTWARE_ENCODER = 'h264_mf'
const notice = 'This folder is for development. Its programs run the FFmpeg that is installed on this computer.\n'

function onPath(program: string): string | undefined {
  const folders = (process.env.PATH ?? '').split(delimiter).filter(Boolean)
  return folders.map((folder) => join(folder, program)).find((file) => existsSync(file))
}

/** In bytes: more than the pictures that wait in FFmpeg. */
const KEPT_MEMORY = 400_000_000

/**
 * Becomes the real program, so that its pipes, its process and its end are the real ones too. One thread is enough for
 * it. Several would share every picture, and on a busy computer all wait for the slowest: a third would get through.
 *
 * It keeps the memory that it has. Otherwise it would give that of each picture back and ask for it anew, which is as much
 * work as encoding, and now and then holds up the next pictures.
 */
const encoder = (ffmpeg: string) => `#!/bin/sh
case " $* " in *" -encoders "*)
  "${ffmpeg}" "$@" && echo " V....D ${SOFTWARE_ENCODER}              x264 in place of Media Foundation"
  exit
esac
left=$#
while [ $left -gt 0 ]; do
  word=$1; shift; left=$((left - 1))
  case $word in
    ${SOFTWARE_ENCODER}) set -- "$@" libx264 -preset ultrafast -tune zerolatency -threads 1 ;;
    -hw_encoding|-scenario|-rate_control) shift; left=$((left - 1)) ;;
    # Newer releases find the colours out by themselves.
    *scale=*) set -- "$@" "$word:out_color_matrix=bt709" ;;
    *) set -- "$@" "$word" ;;
  esac
done
export MALLOC_ARENA_MAX=1 MALLOC_MMAP_THRESHOLD_=${KEPT_MEMORY} MALLOC_TRIM_THRESHOLD_=${KEPT_MEMORY}
exec "${ffmpeg}" "$@"
`

const sha256 = (bytes: string | Buffer) => createHash('sha256').update(bytes).digest('hex')

/** Answers false when this computer has no FFmpeg, or can't run it in this way. */
export async function makeTestEncoder(folder: string): Promise<boolean> {
  const [ffmpeg, ffprobe] = [onPath('ffmpeg'), onPath('ffprobe')]
  if (!ffmpeg || !ffprobe) return false
  const files: Record<string, string> = {
    'ffmpeg.exe': encoder(ffmpeg),
    'ffprobe.exe': `#!/bin/sh\nexec "${ffprobe}" "$@"\n`,
    'LICENSE.txt': notice,
    'SOURCE-NOTICE.txt': notice,
    'COPYING.GPLv3': notice,
  }
  await mkdir(folder, { recursive: true })
  for (const [name, content] of Object.entries(files)) {
    const file = join(folder, name)
    // A program that is running can't be written, and most often nothing has changed.
    if ((await readFile(file, 'utf8').catch(() => '')) !== content) await writeFile(file, content, { mode: 0o755 })
  }
  const digests = Object.fromEntries(Object.entries(files).map(([name, content]) => [name, sha256(content)]))
  const manifest = { version: 1, archiveSha256: sha256(await readFile(ffmpeg)), files: digests }
  await writeFile(join(folder, 'manifest.json'), JSON.stringify(manifest, undefined, 2))
  return true
}
