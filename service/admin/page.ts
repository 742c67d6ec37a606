import { type Html, html } from '../../ground/pages/html.ts'
import { pageStyle } from '../site/page-files.ts'

/** Always dark. Its script fills it with what whoever sits here may see. */
export const adminPage = (): Html => html`<!doctype html>
<html lang="en" data-theme="dark">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<meta name="robots" content="noindex, nofollow">
<title>Quorvell admin</title>
<link rel="icon" href="/icon.svg" type="image/svg+xml">
${pageStyle('admin')}
</head>
<body>
<h1>Quorvell admin</h1>
<p id="who">Checking…</p>
<script src="/admin/page.js"></script>
</body>
</html>`
