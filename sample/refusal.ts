interface Reason {
  title?: string
  detail?: string
  code?: string
  /** The attribute at fault. */
  attribute?: string
  meta?: Record<string, unknown>
}

const titles: Record<number, string> = {
  400: 'Pedido inválido',
  401: 'Acesso não autorizado',
  403: 'Acesso negado',
  404: 'Não encontrado',
  409: 'Conflito',
  422: 'Dados inválidos',
  500: 'Erro no servidor',
}

/** Thrown wherever a request can't go on; the caller reads it as the errors of the server's answer. */
export class Refusal extends Error {
  constructor(
    readonly status: number,
    readonly reason: Reason = {},
    /** Goes beside the errors: `actions`, `url`. */
    readonly beside: Record<string, unknown> = {},
  ) {
    super(reason.detail ?? titles[status] ?? String(status))
  }

  get body() {
    const { attribute, title = titles[this.status], ...reason } = this.reason
    const source = attribute && { pointer: `/data/attributes/${attribute}` }
    return { errors: [{ status: String(this.status), title, ...reason, source }], ...this.beside }
  }
}

/** Refuses what was sent for an attribute unless it is right. */
export function check(isRight: unknown, attribute: string, code = 'invalid'): asserts isRight {
  if (!isRight) throw new Refusal(422, { code, attribute })
}
