import './Wordmark.css'

export function Wordmark() {
  return (
    <span className="wordmark">
      Quor<b>vell</b>
    </span>
  )
}
