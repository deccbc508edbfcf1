import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'

/**
 * A model with the inputs and outputs of the real voice, small enough to be written on the spot: it hums for as long as
 * the text is, faster with the speed, and each voice in its own pitch.
 */

const FLOAT = 1
const INT64 = 7

type Field = [number: number, value: number | string | Buffer]

function varint(value: number): number[] {
  return value < 128 ? [value] : [(value % 128) + 128, ...varint(Math.floor(value / 128))]
}

/** One message in the model format's encoding. */
function message(...fields: Field[]): Buffer {
  const parts = fields.map(([field, value]) => {
    if (typeof value === 'number') return Buffer.from([...varint(field * 8), ...varint(value)])
    const body = Buffer.from(value as string)
    return Buffer.concat([Buffer.from([...varint(field * 8 + 2), ...varint(body.length)]), body])
  })
  return Buffer.concat(parts)
}

function step(operation: string, inputs: string[], output: string, attributes: Record<string, number> = {}): Field {
  const settings = Object.entries(attributes).map(([name, value]): Field => {
    return [5, message([1, name], [3, value], [20, 2])]
  })
  return [1, message(...inputs.map((name): Field => [1, name]), [2, output], [4, operation], ...settings)]
}

function constant(name: string, value: number): Field {
  const raw = Buffer.alloc(4)
  raw.writeFloatLE(value)
  return [5, message([2, FLOAT], [8, name], [9, raw])]
}

function port(field: 11 | 12, name: string, type: number, ...sizes: (number | string)[]): Field {
  const shape = message(...sizes.map((size): Field => [1, message([typeof size === 'number' ? 1 : 2, size])]))
  return [field, message([1, name], [2, message([1, message([1, type], [2, shape])])])]
}

function modelFile(): Buffer {
  const graph = message(
    step('Size', ['input_ids'], 'tokens'),
    step('Cast', ['tokens'], 'count', { to: FLOAT }),
    step('Mul', ['count', 'samplesPerToken'], 'length'),
    step('Squeeze', ['speed'], 'rate'),
    step('Div', ['length', 'rate'], 'end'),
    step('Range', ['zero', 'end', 'one'], 'time'),
    step('ReduceMean', ['style'], 'mean', { keepdims: 0 }),
    step('Abs', ['mean'], 'colour'),
    step('Add', ['colour', 'pitch'], 'tone'),
    step('Mul', ['time', 'tone'], 'angle'),
    step('Sin', ['angle'], 'waveform'),
    [2, 'hum'],
    constant('samplesPerToken', 1200),
    constant('zero', 0),
    constant('one', 1),
    constant('pitch', 0.05),
    port(11, 'input_ids', INT64, 1, 'length'),
    port(11, 'style', FLOAT, 1, 256),
    port(11, 'speed', FLOAT, 1),
    port(12, 'waveform', FLOAT, 'samples'),
  )
  return message([1, 8], [7, graph], [8, message([1, ''], [2, 17])])
}

const edge = { SpecialToken: { id: '$', type_id: 0 } }
const phonemes = Object.fromEntries(
  [...'$ abcdefghijklmnopqrstuvwxyz.,!?ˈˌːəɛɪɔʊæʌɹʃŋðθ'].map((sign, id) => [sign, id]),
)

const tokenizer = {
  version: '1.0',
  added_tokens: [],
  normalizer: null,
  pre_tokenizer: { type: 'Split', pattern: { Regex: '' }, behavior: 'Isolated', invert: false },
  post_processor: {
    type: 'TemplateProcessing',
    single: [edge, { Sequence: { id: 'A', type_id: 0 } }, edge],
    special_tokens: { $: { id: '$', ids: [0], tokens: ['$'] } },
  },
  decoder: null,
  model: { vocab: phonemes },
}

/** Puts the model where the runtime keeps what it has fetched. Answers the path of the model file itself. */
export async function writeVoiceModel(cacheDir: string, model: string): Promise<string> {
  const folder = join(cacheDir, model)
  const file = join(folder, 'onnx', 'model_quantized.onnx')
  await mkdir(join(folder, 'onnx'), { recursive: true })
  await writeFile(file, modelFile())
  const texts = {
    'config.json': { model_type: 'style_text_to_speech_2' },
    'tokenizer.json': tokenizer,
    'tokenizer_config.json': { tokenizer_class: 'PreTrainedTokenizer', pad_token: '$', unk_token: '$' },
  }
  for (const [name, value] of Object.entries(texts)) await writeFile(join(folder, name), JSON.stringify(value))
  return file
}
