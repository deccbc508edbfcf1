import { type RequestOptions, request } from 'node:https'
import { text as readText } from 'node:stream/consumers'

export interface Answered {
  status: number
  headers: Record<string, string | string[] | undefined>
  text: string
}

/** A request over https that trusts the certificate named in its options: `fetch` only knows those of the whole process. */
export function askCenter(address: string, options: RequestOptions, body = ''): Promise<Answered> {
  return new Promise((resolve, reject) => {
    const sent = request(address, options, (response) => {
      const { statusCode, headers } = response
      readText(response).then((text) => resolve({ status: statusCode!, headers, text }), reject)
    })
    sent.on('error', reject).end(body)
  })
}
